import { expect } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import type { Remcost } from '#database/rows';
import { selectItem } from '#forms/checkOff/checking/selectItem';
import { currentCheck } from '#forms/checkOff/checking/ticks';
import { checkList, openCheckOff as openChecks } from '#forms/checkOff/state/lines';
import { itemActions } from '#forms/inventory/items/itemActions';
import { lines } from '#forms/inventory/state/lines';
import { inventoryState } from '#forms/inventory/state/screen';
import { createIncrement } from '#records/items/packing/figures';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import type { Dice } from '../simulation';
import { device } from '../twoPhones/bothPhones';
import {
  expectPhonesMatchOffice,
  hasNoPendingChanges,
  pickRandom,
  SMALL_JOB,
  syncState,
  testRandomWork,
} from './randomWork';

type State = 'ticked' | 'missing' | 'open';

interface Piece {
  state?: State;
  /** Who has ticked it, or missed it. */
  users: Set<string>;
  isUnticked?: boolean;
  notes: [column: string, word: string][];
}

const CHAIRS = '90009';
const names = ['Sofa', 'Desk', 'Lamp'];
const pieces = new Map<string, Piece>();
/** Of the chairs: how many, who has counted them, and what was typed. */
const chairs = { count: 8, users: new Set<string>(), rccube: '0.5', rcroom: '' };
let words = 0;

const stateOf = ({ rcmissing, rcmarkoff1 }: Partial<Remcost>): State =>
  rcmissing === 'Y' ? 'missing' : rcmarkoff1 === 'Y' ? 'ticked' : 'open';

/** Who has scanned a piece has it. Where two have worked on it and a tick was taken back, nobody can say. */
async function tell({ tableID, rcdesc }: Pick<Remcost, 'tableID' | 'rcdesc'>): Promise<State> {
  const piece = pieces.get(rcdesc)!;
  const state = stateOf((await remcost.getByTid(tableID))[0]!);
  piece.users.add(current.sync.username);
  piece.isUnticked ||= state === 'open';
  const isOfBoth = piece.users.size > 1;
  if (isOfBoth && piece.isUnticked) piece.state = undefined;
  else if (!isOfBoth || piece.state !== 'ticked') piece.state = state;
  return state;
}

async function pieceToCheck(dice: Dice, isWanted: (line: Remcost) => boolean = () => true) {
  await openChecks({ isDiary: false, isFineArt: false });
  const stored = await remcost.getByTids(checkList.rows.map(({ tableID }) => tableID));
  const line = pickRandom(
    dice,
    stored.filter((row) => row && pieces.has(row.rcdesc) && isWanted(row)),
  );
  return checkList.rows.find(({ tableID }) => tableID === line?.tableID);
}

async function chairsHere() {
  inventoryState.mode = 'E';
  await lines.open();
  return lines.all().find(({ rcdesc }) => rcdesc === 'Chair')!;
}

testRandomWork('pieces', {
  async begin() {
    const goods = { rpidnumber: SMALL_JOB, rctype: 'Furniture', rcinvent: 'Y' };
    pieces.clear();
    for (const [place, rcdesc] of names.entries()) {
      const number = { riid: String(90001 + place), rcno: String(place + 1) };
      await device.editOfficeRows('Reminvent', {
        ...goods,
        ...number,
        rcdesc,
        rcactuals: 'A',
        rcest: '1',
        rcmarktypeall: 'Loading',
      });
      pieces.set(rcdesc, { state: 'open', users: new Set(), notes: [] });
    }
    Object.assign(chairs, { count: 8, users: new Set(), rccube: '0.5', rcroom: '' });
    const figures = { rcest: '8', rccube: '0.5', rccubetot: '4.00' };
    await device.editOfficeRows('Reminvent', { ...goods, riid: CHAIRS, rcdesc: 'Chair', rcactuals: 'E', ...figures });
  },
  crew: {
    async tick(dice) {
      const line = await pieceToCheck(dice);
      await selectItem(line!);
      return `taps ${line!.rcdesc}: ${await tell(line!)}`;
    },
    async miss(dice) {
      const line = await pieceToCheck(dice, (row) => stateOf(row) === 'open');
      if (!line) return undefined;
      await remcost.checked({ id: line.tableID, checked: 'N', missing: 'Y' }, currentCheck());
      return `looks for ${line.rcdesc}: ${await tell(line)}`;
    },
    async note(dice) {
      const line = (await pieceToCheck(dice))!;
      const column = pickRandom(dice, ['rccondition', 'rcitemcomment', 'rcmarkcomment1'] as const)!;
      const [word, [stored]] = [`word${++words}`, await remcost.getByTid(line.tableID)];
      await remcost.save({ tableID: line.tableID, [column]: [stored![column], word].filter(Boolean).join('\n') });
      pieces.get(line.rcdesc)!.notes.push([column, word]);
      return `notes ${word} in ${column} of ${line.rcdesc}`;
    },
    async count(dice) {
      const [{ tableID }, taps] = [await chairsHere(), 1 + dice(3)];
      for (let tap = 0; tap < taps; tap++)
        await lines.change(tableID, (stored) => ({ ...createIncrement(stored), _countedColumns: ['rcest'] }));
      chairs.count += taps;
      chairs.users.add(current.sync.username);
      return `counts ${taps} more chairs`;
    },
    async edit(dice) {
      const { tableID } = await chairsHere();
      const typed: Record<string, string> =
        current.sync.username === 'JS'
          ? { rccube: pickRandom(dice, ['0.25', '1.5', '2'])! }
          : { rcroom: pickRandom(dice, ['Hall', 'Kitchen', 'Loft'])! };
      fillInNextForm(typed);
      await itemActions.edit([tableID]);
      Object.assign(chairs, typed);
      return `types ${Object.values(typed)} for the chairs`;
    },
  },
  office: {
    async correct() {
      const [line] = await device.officeRows('Reminvent', { riid: CHAIRS });
      if (!(await hasNoPendingChanges())) return undefined;
      const rcest = Number(line!.rcest) - 1;
      const rccubetot = (rcest * Number(line!.rccube)).toFixed(2);
      await device.editOfficeRows('Reminvent', { riid: CHAIRS, rcest: String(rcest), rccubetot });
      chairs.count--;
      return `corrects the chairs to ${rcest}`;
    },
  },
  async end() {
    const there = await device.officeRows('Reminvent', { rpidnumber: SMALL_JOB });
    for (const [name, { state, notes }] of pieces) {
      const row = there.find(({ rcdesc }) => rcdesc === name)!;
      expect([name, state && stateOf(row)]).toEqual([name, state]);
      for (const [column, word] of notes)
        expect(
          row[column]?.split('\n').filter((line) => line === word),
          `${column} of ${name}`,
        ).toEqual([word]);
    }
    const line = there.find(({ riid }) => riid === CHAIRS)!;
    if (syncState.hasUnacknowledgedChanges && chairs.users.size > 1) chairs.count = Number(line.rcest);
    const { count, rccube, rcroom } = chairs;
    expect([line.rcest, line.rccubetot, line.rcroom ?? '']).toEqual([
      String(count),
      (count * Number(rccube)).toFixed(2),
      rcroom,
    ]);
    await expectPhonesMatchOffice(
      'Reminvent',
      'riid',
      'rcdesc rcest rccube rccubetot rcroom rcmissing rccondition rcitemcomment',
    );
    await expectPhonesMatchOffice(
      'Reminvent',
      'riid',
      'rcmarkoff1 rcmarkby1 rcmarkdate1iso rcmarktime1 rcmarkcomment1 rcmarktypeall',
    );
  },
});
