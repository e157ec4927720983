import { computed } from '@preact/signals-core';
import { DataSource } from '#core/view/lists/dataSource';
import type { Diary, Remcost } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { type DiaryPair, diary } from '#records/diary/diary';
import { isNeeded } from '#records/items/materials/materialLines';
import {
  incrementQuantity,
  materialTypes,
  type QuantityColumn,
  quantityColumns,
  recalculatePrice,
} from '#records/items/materials/quantities';
import { remcost } from '#records/items/remcost';
import { createState } from '#session/current';
import { dates } from '#session/formats/dates';
import { createQueue } from '#values/queue';
import { trackLatest } from '#values/trackLatest';
import { hasUsedQuantities, joinDiaryEntries, type MaterialRow, materialRowColumns } from './materialRows';

export const ALL_TYPES = 'All Types';

export const typesOf = (choice: string): string => (choice === ALL_TYPES ? materialTypes() : choice);

export const groupings = { None: 'groupId', Job: 'jobSort', Date: 'rcdateiso', Material: 'rcdesc' } as const;
export type MaterialGrouping = (typeof groupings)[keyof typeof groupings];

const ofVisit = {
  /** Empty where the whole day is shown. */
  job: '',
  view: '',
  onlyToday: false,
  onlyAssigned: false,
  type: ALL_TYPES,
  /** Only its lines are shown. */
  entryFilter: undefined as Diary | undefined,
  /** What new lines were last booked on. */
  lastEntry: undefined as Diary | undefined,
  diaryEntries: [] as readonly DiaryPair[],
};

export const materials = createState({ ...ofVisit, group: 'groupId' as MaterialGrouping });

export const materialLines = new DataSource<MaterialRow>({ sort: [{ by: 'rcdesc' }], group: { by: () => '1' } });

export const isAnythingUsed = computed(() => hasUsedQuantities(materialLines.rows));

export function groupLines(group: MaterialGrouping): void {
  materials.group = group;
  materialLines.setOptions({ group: { by: group === 'groupId' ? () => '1' : group } });
}

async function read(): Promise<MaterialRow[]> {
  const { job: rpidnumber, type, onlyToday, onlyAssigned, entryFilter } = materials;
  const all = await remcost.get(
    {
      ...omitBlank({ rpidnumber, dateisoblank: onlyToday ? dates.workDay() : '' }),
      type: typesOf(type),
      reminvent: 'N',
      noSort: true,
    },
    { fields: materialRowColumns },
  );
  const found = all.filter((line) => isNeeded(line) && (!entryFilter || line.ddid === entryFilter.ddid));
  const keys = (name: 'ddid' | 'rpidnumber') => [...new Set(found.flatMap((line) => line[name] || []))];
  const entries = await diary.getRemovals([
    [{ name: 'ddid', op: 'in', val: keys('ddid') }],
    [{ name: 'rpidnumber', op: 'in', val: keys('rpidnumber') }],
  ]);
  return joinDiaryEntries(found, entries, onlyAssigned);
}

const startLoad = trackLatest();
const inTurn = createQueue();
let taps = 0;

export async function loadMaterials(): Promise<void> {
  const [isNewest, tapsBefore] = [startLoad(), taps];
  const rows = await inTurn(read);
  if (!isNewest()) return;
  // What was read before a tap would take that tap back.
  if (taps === tapsBefore) materialLines.set(rows);
  else await loadMaterials();
}

/** The whole line, with the taps before this. */
export const readLine = (tableID: number): Promise<Remcost | undefined> =>
  inTurn(async () => (await remcost.getByTid(tableID))[0]);

/** Out follows from the others: it may jump with a single tap. */
const counted = quantityColumns.filter((column) => column !== 'rcout');

const raised = (
  line: Pick<MaterialRow, QuantityColumn | 'rcprice' | 'rcactrate' | 'rceach'>,
  column: QuantityColumn,
) => {
  const quantities = incrementQuantity(line, column);
  return { ...quantities, ...recalculatePrice(line, quantities) };
};

/**
 * Adds one to a quantity. It shows at once, so that the next tap goes on from there; what is stored goes on from what a
 * colleague has counted meanwhile.
 */
export async function editValues(line: MaterialRow, column: QuantityColumn): Promise<void> {
  const { tableID } = line;
  taps++;
  materialLines.upsert({ ...line, ...raised(line, column) });
  try {
    await inTurn(async () => {
      const [stored = line] = await remcost.getByTid(tableID);
      await remcost.save({ ...raised(stored, column), tableID, _countedColumns: counted });
    });
  } catch (error) {
    await loadMaterials();
    throw error;
  }
}

export function clearMaterials(): void {
  startLoad();
  materialLines.clear();
  Object.assign(materials, ofVisit);
}
