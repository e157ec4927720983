import type { Updates } from '#core/sync/sync';
import type { RowValues } from '#core/toolkit/editor/field';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { database } from '#database/database';
import type { JobLine, ReferenceData } from '#database/rows';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { UserFacingError } from '#session/userFacingError';
import { kgsToPounds, poundsToKgs, product } from '#values/units';
import { lineColumnByWarehouseColumn, objectLineColumns, warehouseObjectColumns } from './objectColumns';
import type { ObjectLine } from './objectRecords';
import { KEPT_FOR_NEXT_SYNC, requestObjectChange, rowForRequest, SAVE_FAILED } from './objectRequests';

const toPounds = (kilograms: unknown) => kilograms && kgsToPounds(String(kilograms));
const toKilograms = (pounds: unknown) => pounds && poundsToKgs(String(pounds));

/** A form shows the weight in one unit only, but both are stored. */
function addMissingWeights(values: RowValues): RowValues {
  const weightColumns = [objectLineColumns, warehouseObjectColumns].filter(
    ({ kgs, lbs }) => kgs in values || lbs in values,
  );
  const weights = weightColumns.flatMap(({ kgs, lbs }) => [
    [kgs, values[kgs] || toKilograms(values[lbs])],
    [lbs, values[lbs] || toPounds(values[kgs])],
  ]);
  return { ...values, ...Object.fromEntries(weights) };
}

const measurements = ['Length', 'Width', 'Height', 'lbs', 'kgs'] as const;

/** A zero becomes blank, because the server may store "0.00" for an unknown value. */
function measurementsOfLine(line: ObjectLine): RowValues {
  const values = measurements.map((property) => {
    // All of these columns hold texts, as `rckgs` does.
    const column = objectLineColumns[property] as 'rckgs';
    const isUnknown = Number(line[column]) === 0;
    return [column, isUnknown ? '' : line[column]];
  });
  return addMissingWeights(Object.fromEntries(values));
}

/**
 * Values that the job's item doesn't have are taken from its object in the warehouse, because the form sends all its
 * fields, and a blank field would delete the value there.
 */
export function addWarehouseValues(line: ObjectLine, warehouseObject = line.code?.record): ObjectLine {
  const lineWithMeasurements = { ...line, ...measurementsOfLine(line) };
  const completedValues = (['title', 'maker', 'clientRef', ...measurements] as const).map((property) => {
    const lineColumn = objectLineColumns[property] as 'rcdesc';
    const warehouseColumn = warehouseObjectColumns[property] as 'cdesc';
    return [lineColumn, lineWithMeasurements[lineColumn] || warehouseObject?.[warehouseColumn] || line[lineColumn]];
  });
  const { cspecial: medium, ccomments: comments } = warehouseObject ?? {};
  return {
    ...lineWithMeasurements,
    ...Object.fromEntries(completedValues),
    rcitemfinish: medium || line.rcitemfinish,
    rcitemcomment: comments || line.rcitemcomment,
  };
}

/**
 * Leaves out values that the user hasn't changed, because a colleague may have changed them since the form was opened.
 * Adds those that depend on a changed one: the ISO date, and the weight in the other unit.
 */
export function pickChangedAndDependentValues(row: RowValues, changedColumns: readonly string[]): RowValues {
  const columns = changedColumns.includes('cdate') ? [...changedColumns, 'cdateiso'] : changedColumns;
  return addMissingWeights(Object.fromEntries(columns.map((column) => [column, row[column]])));
}

/**
 * In a form for a job's item, the columns of the item start with "rc". All other fields have the columns of the
 * warehouse already, but spell `cdateISO` in lower case.
 */
function toWarehouseValues(formValues: RowValues): Partial<ReferenceData> {
  const warehouseColumnByLineColumn = new Map(
    [...lineColumnByWarehouseColumn].map(([warehouseColumn, lineColumn]) => [lineColumn, warehouseColumn]),
  );
  const warehouseValues = Object.entries(formValues).flatMap(([column, value]) => {
    const warehouseColumn = column.startsWith('rc')
      ? warehouseColumnByLineColumn.get(column)
      : column.replace('cdateiso', 'cdateISO');
    return warehouseColumn ? [[warehouseColumn, value]] : [];
  });
  return Object.fromEntries(warehouseValues);
}

/** For an object that the crew has found on a job, although it wasn't planned there. */
export const createLineFromObject = (object: Partial<ReferenceData>) => ({
  ...Object.fromEntries(
    [...lineColumnByWarehouseColumn].map(([warehouseColumn, lineColumn]) => [
      lineColumn,
      object[warehouseColumn as 'cdesc'],
    ]),
  ),
  ccode: object.ccode,
  cdesc: object.cdesc,
  ctype: 'Object',
  rcclientnumber: object.cextra, // what the object is, such as "Artwork"
  rcactuals: 'A', // an actual item, not an estimated one
});

function addTotalWeights(values: RowValues, { rcest: quantity }: JobLine): RowValues {
  if (!('rckgs' in values)) return values;
  const calculateTotal = (weight: unknown) => (Number(quantity) > 1 ? product(String(weight), quantity, 2) : weight);
  return { ...values, rckgstotal: calculateTotal(values.rckgs), rclbstotal: calculateTotal(values.rclbs) };
}

/**
 * Only stores the columns that the user has edited. The server's other values may be out of date, because this device
 * may have changes that it hasn't sent yet. Returns whether the item is in the server's reply.
 */
async function storeReturnedItem(
  line: JobLine,
  editedValues: RowValues,
  { Reminvent: returnedItems = [] }: Updates,
): Promise<boolean> {
  const { rcbarcode: itemNumber, riid: serverKey } = line;
  const returnedItem = returnedItems.find(({ rcbarcode, riid }) =>
    itemNumber ? rcbarcode === itemNumber : riid === serverKey,
  );
  if (!returnedItem) return false;
  const returnedValues = Object.entries(returnedItem).filter(([column]) => column in editedValues);
  await remcost.save({ ...Object.fromEntries(returnedValues), tableID: line.tableID });
  return true;
}

async function readPendingChangeIds({ tableID }: ReferenceData): Promise<number[]> {
  const conditions = [
    { name: 'stable', op: 'key', val: 'Code' },
    { name: 'sid', op: 'key', val: tableID },
  ] as const;
  return (await database.q({ table: 'Sync', conditions, fields: ['tableID'] })).map((change) => change.tableID);
}

/** Returns the row IDs of the pending changes that this has added to the change log. */
async function saveWarehouseObject(object: ReferenceData, values: Partial<ReferenceData>): Promise<number[]> {
  const idsBefore = await readPendingChangeIds(object);
  await code.save({ tableID: object.tableID, ...values });
  return (await readPendingChangeIds(object)).filter((id) => !idsBefore.includes(id));
}

/**
 * The changes are stored on this device first: in the job's item, and in the local copy of the warehouse object
 * (`object`). Then the whole form is sent to the server. If this fails, the next sync sends the stored changes. Returns
 * whether the form can be closed without losing anything. `onConfirmed` is called when the server has saved the item.
 */
export async function saveObjectOfJob(
  line: JobLine | undefined,
  formValues: RowValues,
  changedColumns: readonly string[],
  object: ReferenceData | undefined,
  onConfirmed: () => unknown,
): Promise<boolean> {
  if (!line) throw new UserFacingError('The item is gone.');
  const { tableID, rcid, riid, rcinvent, rcbarcode, rpidnumber } = line;
  const editedValues = addTotalWeights(pickChangedAndDependentValues(formValues, changedColumns), line);
  const itemValues = Object.entries(editedValues).filter(([column]) => column.startsWith('rc'));
  await remcost.save({ ...Object.fromEntries(itemValues), tableID });
  const addedChangeIds = object ? await saveWarehouseObject(object, toWarehouseValues(editedValues)) : [];
  const hasOnlyItemValues = itemValues.length === Object.keys(editedValues).length;
  const isStored = !!object || hasOnlyItemValues;
  // If everything is stored, don't tell the user after each item that they are offline.
  if (!changedColumns.length || (isStored && isOffline())) return true;
  const requestObject = rowForRequest({ ...formValues, ...editedValues, tableID, rcid, riid, rcinvent, rcbarcode });
  const isDone = await requestObjectChange(
    { type: 'SaveObject', rpidnumber, objects: [requestObject] },
    {
      failure: SAVE_FAILED,
      remark: isStored ? KEPT_FOR_NEXT_SYNC : undefined,
      onDone: async (updates) => {
        // The server has these changes now, so the next sync doesn't have to send them.
        await database.del('Sync', { tidList: addedChangeIds });
        if (await storeReturnedItem(line, editedValues, updates)) onConfirmed();
      },
    },
  );
  return isDone || isStored;
}
