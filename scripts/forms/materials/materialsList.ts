import { computed } from '@preact/signals-core';
import { DataSource } from '#core/view/lists/dataSource';
import type { DiaryEntry, JobLine } from '#database/rows';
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

/** Returns the types of materials to read, with commas between: the selected one, or all. */
export const materialTypesOf = (selectedType: string): string =>
  selectedType === ALL_TYPES ? materialTypes() : selectedType;

/** The columns by which the list can be grouped, by the texts that the user reads. */
export const groupings = { None: 'groupId', Job: 'jobSort', Date: 'rcdateiso', Material: 'rcdesc' } as const;
export type MaterialGrouping = (typeof groupings)[keyof typeof groupings];

/**
 * The state of the materials page when it opens: its filters, and the diary entries to which materials can be added.
 */
const initialState = {
  /** The number of the job. It is empty if the page shows the materials of the whole day. */
  job: '',
  /** Which quantities are shown: "required", "used", those for the "client", or the usual ones (empty). */
  view: '',
  onlyToday: false,
  onlyAssigned: false,
  type: ALL_TYPES,
  /** If the user has selected an appointment of the diary, only its materials are listed. */
  diaryEntryFilter: undefined as DiaryEntry | undefined,
  /** The appointment to which the user has added materials last. */
  lastDiaryEntry: undefined as DiaryEntry | undefined,
  /** The appointments to which materials can be added, each with its job. */
  diaryEntries: [] as readonly DiaryPair[],
};

export const materialsState = createState({ ...initialState, group: 'groupId' as MaterialGrouping });

export const materialLines = new DataSource<MaterialRow>({ sort: [{ by: 'rcdesc' }], group: { by: () => '1' } });

export const isAnyMaterialUsed = computed(() => hasUsedQuantities(materialLines.rows));

export function groupMaterials(group: MaterialGrouping): void {
  materialsState.group = group;
  materialLines.setOptions({ group: { by: group === 'groupId' ? () => '1' : group } });
}

/**
 * Reads the packing materials for the current filters of the page, with the appointments and jobs to which they belong.
 */
async function readMaterialRows(): Promise<MaterialRow[]> {
  const { job: jobNumber, type, onlyToday, onlyAssigned, diaryEntryFilter: appointmentFilter } = materialsState;
  const day = onlyToday ? dates.workDay() : '';
  const lines = await remcost.get(
    {
      // Materials of this job and of this day, or without a day. An empty value is no filter.
      ...omitBlank({ rpidnumber: jobNumber, dateisoblank: day }),
      type: materialTypesOf(type),
      reminvent: 'N', // leaves out the items of the inventory
      noSort: true, // the list sorts the rows itself
    },
    { fields: materialRowColumns },
  );
  const isInAppointment = ({ ddid: appointmentId }: (typeof lines)[number]) =>
    !appointmentFilter || appointmentId === appointmentFilter.ddid;
  const listedLines = lines.filter((line) => isMaterialNeeded(line) && isInAppointment(line));
  const collectKeys = (column: 'ddid' | 'rpidnumber') => [
    ...new Set(listedLines.flatMap((line) => line[column] || [])),
  ];
  // Read the diary entries of these materials, and all others of the same jobs, each together with its job.
  const diaryEntries = await diary.getRemovals([
    [{ name: 'ddid', op: 'in', val: collectKeys('ddid') }],
    [{ name: 'rpidnumber', op: 'in', val: collectKeys('rpidnumber') }],
  ]);
  return joinDiaryEntries(listedLines, diaryEntries, onlyAssigned);
}

const startLoad = trackLatestCall();
/** Runs reads and writes of materials one after another. */
const runInOrder = createQueue();
/** How often the user has increased a quantity in the list. */
let tapCount = 0;

/**
 * Loads the list of materials. If the user increases a quantity meanwhile, loads the list again, because the rows don't
 * include this change yet.
 */
export async function loadMaterials(): Promise<void> {
  const isLatestLoad = startLoad();
  const tapCountBefore = tapCount;
  const rows = await runInOrder(readMaterialRows);
  if (!isLatestLoad()) return;
  if (tapCount === tapCountBefore) materialLines.set(rows);
  else await loadMaterials();
}

/** Waits until all taps on quantities are stored, and then reads a material with all its columns. */
export const readMaterialLine = (tableID: number): Promise<JobLine | undefined> =>
  runInOrder(async () => (await remcost.getByTid(tableID))[0]);

/**
 * The quantities that several people can increase at the same time. Their increases are summed: if two people each add
 * 1, the quantity grows by 2. "Taken out" (`rcout`) is left out, because it is calculated from the others.
 */
const summedColumns = quantityColumns.filter((column) => column !== 'rcout');

/** Returns the quantities and the price of a material after the user has increased one of its quantities by 1. */
const createIncrease = (
  line: Pick<MaterialRow, QuantityColumn | 'rcprice' | 'rcactrate' | 'rceach'>,
  column: QuantityColumn,
) => {
  const quantities = incrementQuantity(line, column);
  return { ...quantities, ...recalculatePrice(line, quantities) };
};

/**
 * Increases a quantity of a packing material by 1 when the user taps it. The list shows the new quantity immediately,
 * so that the user can tap quickly. Then the stored quantity is read again and increased, because a colleague may have
 * changed it meanwhile. If the colleague has increased the quantity at the same time, both increases are added
 * (`_countedColumns`).
 */
export async function editValues(line: MaterialRow, column: QuantityColumn): Promise<void> {
  const { tableID } = line;
  tapCount++;
  materialLines.upsert({ ...line, ...createIncrease(line, column) });
  try {
    await runInOrder(async () => {
      const [stored = line] = await remcost.getByTid(tableID);
      await remcost.save({ ...createIncrease(stored, column), tableID, _countedColumns: summedColumns });
    });
  } catch (error) {
    await loadMaterials(); // show the stored quantity again
    throw error;
  }
}

/** Clears the list and its filters. */
export function clearMaterials(): void {
  startLoad(); // ignore the result of a load that is still running
  materialLines.clear();
  Object.assign(materialsState, initialState);
}
