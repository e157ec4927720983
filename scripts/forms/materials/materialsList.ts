import { computed } from '@preact/signals-core';
import { DataSource } from '#core/view/lists/dataSource';
import type { Diary, Remcost } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { type DiaryPair, diary } from '#records/diary/diary';
import { isMaterialNeeded } from '#records/items/materials/materialLines';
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
import { trackLatestCall } from '#values/trackLatest';
import { hasUsedQuantities, joinDiaryEntries, type MaterialRow, materialRowColumns } from './materialRows';

export const ALL_TYPES = 'All Types';

export const materialTypesOf = (selectedType: string): string =>
  selectedType === ALL_TYPES ? materialTypes() : selectedType;

/** The columns by which the list can be grouped, by the texts that the user reads. */
export const groupings = { None: 'groupId', Job: 'jobSort', Date: 'rcdateiso', Material: 'rcdesc' } as const;
export type MaterialGrouping = (typeof groupings)[keyof typeof groupings];

/** What the page shows when it opens, until the user filters it. */
const initialState = {
  /** The number of the job. It is empty if the page shows the materials of the whole day. */
  job: '',
  /** Which quantities are shown: "required", "used", those for the "client", or the usual ones. */
  view: '',
  onlyToday: false,
  onlyAssigned: false,
  type: ALL_TYPES,
  /** If the user has selected a diary entry, only its materials are listed. */
  diaryEntryFilter: undefined as Diary | undefined,
  /** The diary entry to which the user has added materials last. */
  lastDiaryEntry: undefined as Diary | undefined,
  diaryEntries: [] as readonly DiaryPair[],
};

export const materialsState = createState({ ...initialState, group: 'groupId' as MaterialGrouping });

export const materialLines = new DataSource<MaterialRow>({ sort: [{ by: 'rcdesc' }], group: { by: () => '1' } });

export const isAnyMaterialUsed = computed(() => hasUsedQuantities(materialLines.rows));

export function groupMaterials(group: MaterialGrouping): void {
  materialsState.group = group;
  materialLines.setOptions({ group: { by: group === 'groupId' ? () => '1' : group } });
}

/** Reads the materials for the current filters, with the diary entries and jobs to which they belong. */
async function readRows(): Promise<MaterialRow[]> {
  const { job: rpidnumber, type, onlyToday, onlyAssigned, diaryEntryFilter } = materialsState;
  const lines = await remcost.get(
    {
      ...omitBlank({ rpidnumber, dateisoblank: onlyToday ? dates.workDay() : '' }),
      type: materialTypesOf(type),
      reminvent: 'N',
      noSort: true,
    },
    { fields: materialRowColumns },
  );
  const listedLines = lines.filter(
    (line) => isMaterialNeeded(line) && (!diaryEntryFilter || line.ddid === diaryEntryFilter.ddid),
  );
  const collectKeys = (column: 'ddid' | 'rpidnumber') => [
    ...new Set(listedLines.flatMap((line) => line[column] || [])),
  ];
  const entries = await diary.getRemovals([
    [{ name: 'ddid', op: 'in', val: collectKeys('ddid') }],
    [{ name: 'rpidnumber', op: 'in', val: collectKeys('rpidnumber') }],
  ]);
  return joinDiaryEntries(listedLines, entries, onlyAssigned);
}

const startLoad = trackLatestCall();
/** Runs reads and writes of materials one after another. */
const runInOrder = createQueue();
let tapCount = 0;

/**
 * Loads the list. If the user taps on a quantity meanwhile, loads it again, because the rows don't include this tap.
 */
export async function loadMaterials(): Promise<void> {
  const isLatestLoad = startLoad();
  const tapCountBefore = tapCount;
  const rows = await runInOrder(readRows);
  if (!isLatestLoad()) return;
  if (tapCount === tapCountBefore) materialLines.set(rows);
  else await loadMaterials();
}

/** Reads a line with all its columns, after all taps on its quantities are stored. */
export const readMaterialLine = (tableID: number): Promise<Remcost | undefined> =>
  runInOrder(async () => (await remcost.getByTid(tableID))[0]);

/** The quantities that go up by one. "Taken out" follows from the others, and a single tap may change it by more. */
const countedColumns = quantityColumns.filter((column) => column !== 'rcout');

/** Returns all quantities and the price of a material after one of its quantities has gone up by one. */
const createIncrease = (
  line: Pick<MaterialRow, QuantityColumn | 'rcprice' | 'rcactrate' | 'rceach'>,
  column: QuantityColumn,
) => {
  const quantities = incrementQuantity(line, column);
  return { ...quantities, ...recalculatePrice(line, quantities) };
};

/**
 * Adds one to a quantity in the list. The list shows it at once, so that the user can tap on quickly. What is stored is
 * increased from the stored quantity, because a colleague may have changed it meanwhile.
 */
export async function editValues(line: MaterialRow, column: QuantityColumn): Promise<void> {
  const { tableID } = line;
  tapCount++;
  materialLines.upsert({ ...line, ...createIncrease(line, column) });
  try {
    await runInOrder(async () => {
      const [stored = line] = await remcost.getByTid(tableID);
      await remcost.save({ ...createIncrease(stored, column), tableID, _countedColumns: countedColumns });
    });
  } catch (error) {
    await loadMaterials();
    throw error;
  }
}

export function clearMaterials(): void {
  startLoad();
  materialLines.clear();
  Object.assign(materialsState, initialState);
}
