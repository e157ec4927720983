/*
 * Plays a split of one inventory item across the phones of JS and KB, with KB noting damage on a
 * part while JS takes the split back. What differs between the tests is whether the note has
 * reached JS before the undo. All reads and writes go to the phone switched to last, so the order
 * of switching and syncing decides the outcome.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { calc } from '#core/toolkit/keypad/calc';
import { message } from '#core/view/dialogs/message';
import { clearAdditions, undoAdd } from '#forms/inventory/adding/undo';
import { itemActions } from '#forms/inventory/items/itemActions';
import { inventoryItems } from '#forms/inventory/state/lines';
import { inventoryState } from '#forms/inventory/state/screen';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { remcost } from '#records/items/remcost';
import { JOB } from '../testDevice';
import { switchToPhoneOf, syncJob } from './bothPhones';

/** After a split, these are the parts "Sideboard (1 / 2)" and "Sideboard (2 / 2)". */
const readSideboard = async () =>
  (await remcost.get({ rp: JOB, reminvent: 'Y', estAct: 'A' })).filter(({ rcdesc }) => rcdesc.startsWith('Sideboard'));
/**
 * Number() drops trailing zeros from the volume, and trim() removes the space left by an empty
 * condition.
 */
const describeSideboard = async () =>
  (await readSideboard()).map(({ rcdesc, rccubetot, rccondition }) =>
    `${rcdesc} ${Number(rccubetot)} ${rccondition}`.trim(),
  );

async function openInventoryOf(name: string): Promise<void> {
  await switchToPhoneOf(name);
  await setCurrentRemoval(JOB);
  inventoryState.mode = 'A';
  await inventoryItems.open();
}

/** KB hasn't sent the note yet. */
async function splitAndNoteDamage(): Promise<void> {
  clearAdditions();
  await openInventoryOf('JS');
  // Answers the keypad once with 2, so 1.1 becomes two parts of 0.55.
  vi.spyOn(calc, 'openCalc').mockResolvedValueOnce('2');
  await itemActions.split((await readSideboard())[0]!.tableID);
  await syncJob();
  await switchToPhoneOf('KB');
  await syncJob();
  // KB must have synced first, or no part is found and the save below throws.
  const secondPart = (await readSideboard()).find(({ rcdesc }) => rcdesc.endsWith('(2 / 2)'));
  await remcost.save({ tableID: secondPart!.tableID, rccondition: 'Dented leg' });
}

beforeEach(() => {
  vi.spyOn(message, 'askYesNo').mockResolvedValue(false);
});

test('if a split is undone before a colleague’s note on a part arrives, the part comes back with its note', async () => {
  await splitAndNoteDamage();
  await openInventoryOf('JS');
  await undoAdd();
  expect(await describeSideboard()).toEqual(['Sideboard 1.1']);
  // KB's note leaves only on KB's turn, so JS needs a second one to receive it. The list is then
  // read on KB's phone.
  for (const name of ['JS', 'KB', 'JS', 'KB']) {
    await switchToPhoneOf(name);
    await syncJob();
  }
  expect(await describeSideboard()).toEqual(['Sideboard 1.1', 'Sideboard (2 / 2) 0.55 Dented leg']);
});

test('a split can’t be undone after a colleague’s note on a part has arrived, and the user reads why', async () => {
  const popup = vi.spyOn(message, 'popup');
  await splitAndNoteDamage();
  // Still on KB's phone: this sends the note, which JS fetches below before undoing.
  await syncJob();
  await openInventoryOf('JS');
  await syncJob();
  await undoAdd();
  expect(popup.mock.lastCall?.[0]).toBe('Sideboard (2 / 2) stays: it has been worked with since.');
  expect(await describeSideboard()).toEqual(['Sideboard (1 / 2) 0.55', 'Sideboard (2 / 2) 0.55 Dented leg']);
});
