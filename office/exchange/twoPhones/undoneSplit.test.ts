import { beforeEach, expect, test, vi } from 'vitest';
import { calc } from '#core/toolkit/keypad/calc';
import { message } from '#core/view/dialogs/message';
import { clearAdditions, undoAdd } from '#forms/inventory/adding/undo';
import { itemActions } from '#forms/inventory/items/itemActions';
import { lines } from '#forms/inventory/state/lines';
import { inventoryState } from '#forms/inventory/state/screen';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { remcost } from '#records/items/remcost';
import { JOB } from '../testDevice';
import { switchToPhoneOf, syncJob } from './bothPhones';

const parts = async () =>
  (await remcost.get({ rp: JOB, reminvent: 'Y', estAct: 'A' })).filter(({ rcdesc }) => rcdesc.startsWith('Sideboard'));
const shown = async () =>
  (await parts()).map(({ rcdesc, rccubetot, rccondition }) => `${rcdesc} ${Number(rccubetot)} ${rccondition}`.trim());

async function openGoods(name: string): Promise<void> {
  await switchToPhoneOf(name);
  await setCurrentRemoval(JOB);
  inventoryState.mode = 'A';
  await lines.open();
}

/** Splits the sideboard on the phone of JS, and sends it to that of KB, who notes something of the second part. */
async function splitAndNote(): Promise<void> {
  clearAdditions();
  await openGoods('JS');
  vi.spyOn(calc, 'openCalc').mockResolvedValueOnce('2');
  await itemActions.split((await parts())[0]!.tableID);
  await syncJob();
  await switchToPhoneOf('KB');
  await syncJob();
  const part = (await parts()).find(({ rcdesc }) => rcdesc.endsWith('(2 / 2)'));
  await remcost.save({ tableID: part!.tableID, rccondition: 'Dented leg' });
}

beforeEach(() => {
  vi.spyOn(message, 'askYesNo').mockResolvedValue(false);
});

const inParts = ['Sideboard (1 / 2) 0.55', 'Sideboard (2 / 2) 0.55 Dented leg'];

test('a part with which a colleague has worked comes back after the Undo of its split', async () => {
  await splitAndNote();
  await openGoods('JS');
  await undoAdd();
  expect(await shown()).toEqual(['Sideboard 1.1']);
  for (const name of ['JS', 'KB', 'JS', 'KB']) {
    await switchToPhoneOf(name);
    await syncJob();
  }
  expect(await shown()).toEqual(['Sideboard 1.1', 'Sideboard (2 / 2) 0.55 Dented leg']);
});

test('a split is not taken back once it is known that a colleague has worked with a part', async () => {
  const popup = vi.spyOn(message, 'popup');
  await splitAndNote();
  await syncJob();
  await openGoods('JS');
  await syncJob();
  await undoAdd();
  expect(popup.mock.lastCall?.[0]).toBe('Sideboard (2 / 2) stays: it has been worked with since.');
  expect(await shown()).toEqual(inParts);
});
