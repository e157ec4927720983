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

export const materialTypesOf = (selectedType: string): string =>
  selectedType === ALL_TYPES ? materialTypes() : selectedType;

/** With "groupId", all materials are in one group. */
export const groupings = { None: 'groupId', Job: 'jobSort', Date: 'rcdateiso', Material: 'rcdesc' } as const;
export type MaterialGrouping = (typeof groupings)[keyof typeof groupings];

const initialState = {
  /** Empty if the page shows the materials of the whole day. */
  job: '',
  /** "required", "used", "client" or empty. `materialViews` has a table of what they show. */
  view: '',
  onlyToday: false,
  onlyAssigned: false,
  type: ALL_TYPES,
  diaryEntryFilter: undefined as DiaryEntry | undefined,
  /** The diary entry to which the user has added materials last. */
  lastDiaryEntry: undefined as DiaryEntry | undefined,
  /** Materials can be added to these. */
  diaryEntries: [] as readonly DiaryPair[],
};

export const materialsState = createState({ ...initialState, group: 'groupId' as MaterialGrouping });

export const materialLines = new DataSource<MaterialRow>({ sort: [{ by: 'rcdesc' }], group: { by: () => '1' } });

export const isAnyMaterialUsed = computed(() => hasUsedQuantities(materialLines.rows));

export function groupMaterials(group: MaterialGrouping): void {
  materialsState.group = group;
  materialLines.setOptions({ group: { by: group === 'groupId' ? () => '1' : group } });
}

async function readMaterialRows(): Promise<MaterialRow[]> {
  const { job: jobNumber, type, onlyToday, onlyAssigned, diaryEntryFilter: appointmentFilter } = materialsState;
  const day = onlyToday ? dates.workDay() : '';
  const lines = await remcost.get(
    {
      // Materials without a day are listed on every day. An empty value is no filter.
      ...omitBlank({ rpidnumber: jobNumber, dateisoblank: day }),
      type: materialTypesOf(type),
      reminvent: 'N', // no items of the inventory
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
  // A material that belongs to a whole job gets the name of the customer from any diary entry of this job.
  const diaryEntries = await diary.getRemovals([
    [{ name: 'ddid', op: 'in', val: collectKeys('ddid') }],
    [{ name: 'rpidnumber', op: 'in', val: collectKeys('rpidnumber') }],
  ]);
  return joinDiaryEntries(listedLines, diaryEntries, onlyAssigned);
}

const startLoad = trackLatestCall();
const runInOrder = createQueue();
let tapCount = 0;

/** If the user increases a quantity meanwhile, loads the list again, because the rows don't include this change yet. */
export async function loadMaterials(): Promise<void> {
  const isLatestLoad = startLoad();
  const tapCountBefore = tapCount;
  const rows = await runInOrder(readMaterialRows);
  if (!isLatestLoad()) return;
  if (tapCount === tapCountBefore) materialLines.set(rows);
  else await loadMaterials();
}

/** Waits until all taps on quantities are stored. */
export const readMaterialLine = (tableID: number): Promise<JobLine | undefined> =>
  runInOrder(async () => (await remcost.getByTid(tableID))[0]);

/** "Taken out" is left out, because it is calculated from the other quantities. */
const summedColumns = quantityColumns.filter((column) => column !== 'rcout');

const createIncrease = (
  line: Pick<MaterialRow, QuantityColumn | 'rcprice' | 'rcactrate' | 'rceach'>,
  column: QuantityColumn,
) => {
  const quantities = incrementQuantity(line, column);
  return { ...quantities, ...recalculatePrice(line, quantities) };
};

/**
 * Increases a quantity by 1. The list shows this immediately, so that the user can tap quickly. Then the stored
 * quantity is read again and increased, because a colleague may have changed it meanwhile.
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
    await loadMaterials();
    throw error;
  }
}

export function clearMaterials(): void {
  startLoad(); // ignore the result of a load that is still running
  materialLines.clear();
  Object.assign(materialsState, initialState);
}
