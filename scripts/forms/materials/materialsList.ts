import { computed } from '@preact/signals-core';
import { DataSource } from '#core/view/lists/dataSource';
import type { Diary, Remcost } from '#database/rows';
import { whereKnown } from '#records/base/filter';
import { type DiaryPair, diary } from '#records/diary/diary';
import { isNeeded } from '#records/items/materials/materialLines';
import { materialTypes, priceFor, type Quantity, quantityColumns, tapped } from '#records/items/materials/quantities';
import { remcost } from '#records/items/remcost';
import { drawable } from '#session/current';
import { dates } from '#session/formats/dates';
import { newest } from '#values/newest';
import { turns } from '#values/turns';
import { hasActuals, joined, listedColumns, type MaterialRow } from './materialRows';

export const ALL_TYPES = 'All Types';

export const typesOf = (choice: string): string => (choice === ALL_TYPES ? materialTypes() : choice);

export const groupings = { None: 'groupId', Job: 'jobSort', Date: 'rcdateiso', Material: 'rcdesc' } as const;
export type Grouping = (typeof groupings)[keyof typeof groupings];

const ofVisit = {
  /** Empty where the whole day is shown. */
  job: '',
  view: '',
  onlyToday: false,
  onlyAssigned: false,
  type: ALL_TYPES,
  /** Only its lines are shown. */
  actionFilter: undefined as Diary | undefined,
  /** What new lines were last booked on. */
  action: undefined as Diary | undefined,
  actions: [] as readonly DiaryPair[],
};

export const materials = drawable({ ...ofVisit, group: 'groupId' as Grouping });

export const lines = new DataSource<MaterialRow>({ sort: [{ by: 'rcdesc' }], group: { by: () => '1' } });

export const showsActuals = computed(() => hasActuals(lines.rows));

export function groupLines(group: Grouping): void {
  materials.group = group;
  lines.arrange({ group: { by: group === 'groupId' ? () => '1' : group } });
}

async function read(): Promise<MaterialRow[]> {
  const { job: rpidnumber, type, onlyToday, onlyAssigned, actionFilter } = materials;
  const all = await remcost.get(
    {
      ...whereKnown({ rpidnumber, dateisoblank: onlyToday ? dates.workDay() : '' }),
      type: typesOf(type),
      reminvent: 'N',
      noSort: true,
    },
    { fields: listedColumns },
  );
  const found = all.filter((line) => isNeeded(line) && (!actionFilter || line.ddid === actionFilter.ddid));
  const keys = (name: 'ddid' | 'rpidnumber') => [...new Set(found.flatMap((line) => line[name] || []))];
  const entries = await diary.getRemovals([
    [{ name: 'ddid', op: 'in', val: keys('ddid') }],
    [{ name: 'rpidnumber', op: 'in', val: keys('rpidnumber') }],
  ]);
  return joined(found, entries, onlyAssigned);
}

const startLoad = newest();
const inTurn = turns();
let taps = 0;

export async function load(): Promise<void> {
  const [isNewest, tapsBefore] = [startLoad(), taps];
  const rows = await inTurn(read);
  if (!isNewest()) return;
  // What was read before a tap would take that tap back.
  if (taps === tapsBefore) lines.set(rows);
  else await load();
}

/** The whole line, with the taps before this. */
export const readLine = (tableID: number): Promise<Remcost | undefined> =>
  inTurn(async () => (await remcost.getByTid(tableID))[0]);

/** Out follows from the others: it may jump with a single tap. */
const counted = quantityColumns.filter((column) => column !== 'rcout');

const raised = (line: Pick<MaterialRow, Quantity | 'rcprice' | 'rcactrate' | 'rceach'>, column: Quantity) => {
  const quantities = tapped(line, column);
  return { ...quantities, ...priceFor(line, quantities) };
};

/**
 * Adds one to a quantity. It shows at once, so that the next tap goes on from there; what is stored goes on from what a
 * colleague has counted meanwhile.
 */
export async function editValues(line: MaterialRow, column: Quantity): Promise<void> {
  const { tableID } = line;
  taps++;
  lines.put({ ...line, ...raised(line, column) });
  try {
    await inTurn(async () => {
      const [stored = line] = await remcost.getByTid(tableID);
      await remcost.save({ ...raised(stored, column), tableID, _counted: counted });
    });
  } catch (error) {
    await load();
    throw error;
  }
}

export function clear(): void {
  startLoad();
  lines.clear();
  Object.assign(materials, ofVisit);
}
