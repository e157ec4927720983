/*
 * Lets two users and the office work at random on three single items and one line of chairs, and
 * keeps a model of the result beside them. For the items, the model takes over the state that is
 * stored after each action, and becomes undefined where the order of synchronisation decides. For
 * the chairs, it adds up the taps and corrections. In the end, the office's rows are compared with
 * the model, and the phones with the office. The model outlives a run, so it is reset before each
 * new one.
 */
import { expect } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import type { JobLine } from '#database/rows';
import { selectItem } from '#forms/checkOff/checking/selectItem';
import { currentCheck } from '#forms/checkOff/checking/ticks';
import { checkList, openCheckOff } from '#forms/checkOff/state/lines';
import { itemActions } from '#forms/inventory/items/itemActions';
import { inventoryItems } from '#forms/inventory/state/lines';
import { inventoryState } from '#forms/inventory/state/screen';
import { createQuantityIncrement } from '#records/items/packing/quantityChanges';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { type Dice, pickRandom } from '../dice';
import { device } from '../twoPhones/bothPhones';
import { expectPhonesMatchOffice, hasNoPendingChanges, syncState, testRandomWork } from './randomWork';
import { SMALL_JOB } from './smallJob';

/*
 * Two colleagues check off the same items, write notes about them, and count chairs. The office corrects how many
 * chairs there are.
 */

type ItemState = 'ticked' | 'missing' | 'open';

/**
 * The users and wasUnticked are never taken back during a run. Once both make the state
 * unpredictable, it stays so.
 */
interface ExpectedItem {
  /** Undefined if the state can't be predicted. */
  state?: ItemState;
  /** Who has ticked the item or looked for it. */
  users: Set<string>;
  wasUnticked?: boolean;
  notes: [column: string, note: string][];
}

/**
 * The names are the keys of the expectations and also serve to find the rows, so they must differ.
 * The chairs aren't among them, which keeps them out of the check-off actions.
 */
const itemNames = ['Sofa', 'Desk', 'Lamp'];
const expectedItems = new Map<string, ExpectedItem>();

/** The office's key of the chairs, which are one line with a quantity. */
const CHAIRS = '90009';
const expectedChairs = { quantity: 8, users: new Set<string>(), rccube: '0.5', rcroom: '' };
let noteCount = 0;

/**
 * A row that is marked both as missing and as ticked counts as missing.
 */
const stateOf = ({ rcmissing, rcmarkoff1 }: Partial<JobLine>): ItemState =>
  rcmissing === 'Y' ? 'missing' : rcmarkoff1 === 'Y' ? 'ticked' : 'open';

/**
 * If one colleague has found the item, it stays found, even if the other one has missed it. But if a tick was taken
 * back in an item on which both have worked, the result depends on when the phones have synchronised.
 */
async function recordExpectedState({ tableID, rcdesc }: Pick<JobLine, 'tableID' | 'rcdesc'>): Promise<ItemState> {
  // Has to run after the action has been stored, because it reads the state from the row instead
  // of predicting it.
  const item = expectedItems.get(rcdesc)!;
  const state = stateOf((await remcost.getByTid(tableID))[0]!);
  item.users.add(current.sync.username);
  item.wasUnticked ||= state === 'open';
  const haveBothWorked = item.users.size > 1;
  // If JS ticks the sofa and KB then reports it missing, "ticked" remains. If JS has missed it and
  // KB ticks it, "ticked" replaces "missing".
  if (haveBothWorked && item.wasUnticked) item.state = undefined;
  else if (!haveBothWorked || item.state !== 'ticked') item.state = state;
  // This is what the row says now, which may differ from the state expected in the end.
  return state;
}

/**
 * Chooses by the stored rows, but returns the matching row of the open list. The result is
 * undefined if no item is wanted, which can only be ruled out without a condition.
 */
async function pickItemToCheck(dice: Dice, isWanted: (line: JobLine) => boolean = () => true) {
  await openCheckOff({ isDiary: false, isFineArt: false });
  const storedLines = await remcost.getByTids(checkList.rows.map(({ tableID }) => tableID));
  const line = pickRandom(
    dice,
    storedLines.filter((row) => row && expectedItems.has(row.rcdesc) && isWanted(row)),
  );
  return checkList.rows.find(({ tableID }) => tableID === line?.tableID);
}

/**
 * Opens the inventory again for each action, so that no row ID has to be remembered from an
 * earlier one.
 */
async function openChairs() {
  inventoryState.mode = 'E';
  await inventoryItems.open();
  return inventoryItems.all().find(({ rcdesc }) => rcdesc === 'Chair')!;
}

testRandomWork('items', {
  async begin() {
    const item = { rpidnumber: SMALL_JOB, rctype: 'Furniture', rcinvent: 'Y' };
    expectedItems.clear();
    for (const [index, rcdesc] of itemNames.entries()) {
      // The sofa gets the key 90001 and the number 1, the lamp 90003 and 3.
      const numbers = { riid: String(90001 + index), rcno: String(index + 1) };
      await device.editOfficeRows('Reminvent', {
        ...item,
        ...numbers,
        rcdesc,
        rcactuals: 'A',
        rcest: '1',
        rcmarktypeall: 'Loading',
      });
      expectedItems.set(rcdesc, { state: 'open', users: new Set(), notes: [] });
    }
    // The set must be a new one. Otherwise the users of the last run would still count as having
    // worked on the chairs.
    Object.assign(expectedChairs, { quantity: 8, users: new Set(), rccube: '0.5', rcroom: '' });
    // The total volume must fit the other two values: 8 chairs of 0.5 make 4.00.
    const quantities = { rcest: '8', rccube: '0.5', rccubetot: '4.00' };
    await device.editOfficeRows('Reminvent', { ...item, riid: CHAIRS, rcdesc: 'Chair', rcactuals: 'E', ...quantities });
  },
  crew: {
    async tick(dice) {
      const line = await pickItemToCheck(dice);
      await selectItem(line!);
      // A tap can also take a tick back, so the state is only known afterwards.
      return `taps ${line!.rcdesc}: ${await recordExpectedState(line!)}`;
    },
    async reportMissing(dice) {
      const line = await pickItemToCheck(dice, (row) => stateOf(row) === 'open');
      if (!line) return undefined;
      await remcost.checked({ id: line.tableID, checked: 'N', missing: 'Y' }, currentCheck());
      return `looks for ${line.rcdesc}: ${await recordExpectedState(line)}`;
    },
    async writeNote(dice) {
      const line = (await pickItemToCheck(dice))!;
      const column = pickRandom(dice, ['rccondition', 'rcitemcomment', 'rcmarkcomment1'] as const)!;
      const note = `note${++noteCount}`;
      const [stored] = await remcost.getByTid(line.tableID);
      // An empty column is left out before joining, so the first note doesn't begin with a blank
      // line.
      await remcost.save({ tableID: line.tableID, [column]: [stored![column], note].filter(Boolean).join('\n') });
      expectedItems.get(line.rcdesc)!.notes.push([column, note]);
      return `writes ${note} in ${column} of ${line.rcdesc}`;
    },
    async countChairs(dice) {
      const { tableID } = await openChairs();
      const taps = 1 + dice(3);
      // Each tap is a change of its own and waits for the one before, so it counts on from the
      // stored quantity.
      for (let tap = 0; tap < taps; tap++)
        await inventoryItems.change(tableID, (stored) => ({
          ...createQuantityIncrement(stored),
          _countedColumns: ['rcest'],
        }));
      expectedChairs.quantity += taps;
      // Only counting is noted here, because editing the volume or the room doesn't make the
      // quantity uncertain.
      expectedChairs.users.add(current.sync.username);
      return `counts ${taps} more chairs`;
    },
    /** JS enters the volume of a chair, and KB the room. If both entered the same, only one of them could be right. */
    async editChairs(dice) {
      const { tableID } = await openChairs();
      const typedTexts: Record<string, string> =
        current.sync.username === 'JS'
          ? { rccube: pickRandom(dice, ['0.25', '1.5', '2'])! }
          : { rcroom: pickRandom(dice, ['Hall', 'Kitchen', 'Loft'])! };
      fillInNextForm(typedTexts);
      await itemActions.edit([tableID]);
      Object.assign(expectedChairs, typedTexts);
      return `types ${Object.values(typedTexts)} for the chairs`;
    },
  },
  office: {
    async correctChairs() {
      const [line] = await device.officeRows('Reminvent', { riid: CHAIRS });
      // The office writes a fixed number, not a difference. Taps that it doesn't know yet would be
      // missing from it, so it only corrects when nothing is pending. From 8 chairs of 0.5, it
      // goes to 7 and 3.50.
      if (!(await hasNoPendingChanges())) return undefined;
      const newQuantity = Number(line!.rcest) - 1;
      const rccubetot = (newQuantity * Number(line!.rccube)).toFixed(2);
      await device.editOfficeRows('Reminvent', { riid: CHAIRS, rcest: String(newQuantity), rccubetot });
      expectedChairs.quantity--;
      return `corrects the chairs to ${newQuantity}`;
    },
  },
  async end() {
    const officeItems = await device.officeRows('Reminvent', { rpidnumber: SMALL_JOB });
    for (const [name, { state, notes }] of expectedItems) {
      const item = officeItems.find(({ rcdesc }) => rcdesc === name)!;
      // An undefined state makes both sides undefined, so only the notes of such an item are
      // checked here.
      expect([name, state && stateOf(item)]).toEqual([name, state]);
      // A lost note gives an empty list, and one that was added twice gives two entries. Both
      // fail.
      for (const [column, note] of notes)
        expect(
          item[column]?.split('\n').filter((line) => line === note),
          `${column} of ${name}`,
        ).toEqual([note]);
    }
    const chairs = officeItems.find(({ riid }) => riid === CHAIRS)!;
    const isQuantityUncertain = syncState.hasUnacknowledgedChanges && expectedChairs.users.size > 1;
    // Takes over the office's number, so the quantity itself can't fail here. The total volume
    // must still fit it.
    if (isQuantityUncertain) expectedChairs.quantity = Number(chairs.rcest);
    const { quantity, rccube, rcroom } = expectedChairs;
    expect([chairs.rcest, chairs.rccubetot, chairs.rcroom ?? '']).toEqual([
      String(quantity),
      (quantity * Number(rccube)).toFixed(2),
      rcroom,
    ]);
    await expectPhonesMatchOffice(
      'Reminvent',
      'riid',
      'rcdesc rcest rccube rccubetot rcroom rcmissing rccondition rcitemcomment',
    );
    // Who ticked an item and when must be the same everywhere, even if the state couldn't be
    // predicted.
    await expectPhonesMatchOffice(
      'Reminvent',
      'riid',
      'rcmarkoff1 rcmarkby1 rcmarkdate1iso rcmarktime1 rcmarkcomment1 rcmarktypeall',
    );
  },
});
