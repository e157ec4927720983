/*
 * Checks how an undone split and a colleague's note on one of its parts are reconciled between two
 * phones, in either order of exchange, and after further entries made following the undo. The
 * helpers act on whichever phone was chosen last with phoneOf, and splitAndNote ends on KB's phone
 * with the note not yet exchanged. A test that exchanges right away therefore sends the note,
 * while one that first opens the goods of JS undoes without knowing of it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { calc } from '#core/toolkit/keypad/calc';
import { message } from '#core/view/layers/message';
import { undoAdd } from '#forms/inventory/adding/undo';
import { itemActions } from '#forms/inventory/items/itemActions';
import { lines } from '#forms/inventory/state/lines';
import { screen } from '#forms/inventory/state/screen';
import { deeds } from '#forms/inventory/state/writer';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { remcost } from '#records/items/remcost';
import { events } from '#session/events';
import { device, exchange, orders, phoneOf } from './bothPhones';
import { JOB } from './testDevice';

const parts = async () =>
  (await remcost.get({ rp: JOB, reminvent: 'Y', estAct: 'A' })).filter(({ rcdesc }) => rcdesc.startsWith('Sideboard'));
const shown = async () =>
  (await parts()).map(({ rcdesc, rccubetot, rccondition }) => `${rcdesc} ${Number(rccubetot)} ${rccondition}`.trim());

async function openGoods(name: string): Promise<void> {
  await phoneOf(name);
  await setCurrentRemoval(JOB);
  screen.mode = 'A';
  await lines.open();
}

/** Splits the sideboard on the phone of JS, and sends it to that of KB, who notes something of the second part. */
async function splitAndNote(): Promise<void> {
  // The list lives in a module and outlasts a test, so entries from an earlier case would
  // otherwise still be there at the Undo.
  deeds.value = [];
  await openGoods('JS');
  vi.spyOn(calc, 'openCalc').mockResolvedValueOnce('2');
  await itemActions.split((await parts())[0]!.tableID);
  await exchange();
  await phoneOf('KB');
  await exchange();
  const part = (await parts()).find(({ rcdesc }) => rcdesc.endsWith('(2 / 2)'));
  await remcost.save({ tableID: part!.tableID, rccondition: 'Dented leg' });
}

beforeEach(() => {
  vi.spyOn(message, 'agrees').mockResolvedValue(false);
});

/**
 * Both parts as shown once they stand again: 1.1 halved, with the note on the second only.
 */
const inParts = ['Sideboard (1 / 2) 0.55', 'Sideboard (2 / 2) 0.55 Dented leg'];

test.each(orders)(
  'a split that was taken back stands again with the work of a colleague: %s first',
  async (...order) => {
    await splitAndNote();
    await openGoods('JS');
    await undoAdd();
    expect(await shown()).toEqual(['Sideboard 1.1']);
    // Three rounds let the note, and whatever a phone sends in answer to it, reach the other
    // whoever starts.
    for (const name of [...order, ...order, ...order]) {
      await phoneOf(name);
      await exchange();
    }
    for (const name of order) {
      await phoneOf(name);
      // Both phones must show the same parts and have nothing pending.
      expect([await shown(), await device.pending()]).toEqual([inParts, []]);
    }
  },
);

// Five pieces of 1.1 make 5.5, and only the noted part returns beside them. A second split makes a
// fresh pair, so "(2 / 2)" stands twice, with and without the note, but "(1 / 2)" once.
test.each([
  ['quantity', '5', ['Sideboard 5.5', inParts[1]]],
  ['split', '2', [...inParts, 'Sideboard (2 / 2) 0.55']],
] as const)('what was entered after the Undo stands when a part comes back: %s %s', async (action, typed, expected) => {
  const told = vi.fn();
  events.on('notice', told);
  await splitAndNote();
  await openGoods('JS');
  await undoAdd();
  vi.spyOn(calc, 'openCalc').mockResolvedValueOnce(typed);
  // The Undo left a single row, so the first is the whole sideboard.
  await itemActions[action]((await parts())[0]!.tableID);
  for (const name of ['JS', 'KB', 'JS', 'KB', 'JS']) {
    await phoneOf(name);
    await exchange();
  }
  // Sorting both sides leaves row order out of the comparison; duplicates still count.
  expect((await shown()).toSorted()).toEqual([...expected].toSorted());
  const text = '%1 is still there after the Undo. Check that nothing is listed twice.';
  expect(told).toHaveBeenCalledWith({ title: 'Undo', text, params: 'Sideboard (2 / 2)' });
});

test('a split is not taken back once it is known that a colleague has worked with a part', async () => {
  const popup = vi.spyOn(message, 'popup');
  await splitAndNote();
  // KB sends the note here, and JS must fetch it before the Undo for the refusal to appear.
  await exchange();
  await openGoods('JS');
  await exchange();
  await undoAdd();
  expect(popup.mock.lastCall?.[0]).toBe('Sideboard (2 / 2) stays: it has been worked with since.');
  expect(await shown()).toEqual(inParts);
});
