import type { Updates } from '#core/sync/sync';
import type { RowValues } from '#core/toolkit/editor/field';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { database } from '#database/database';
import type { Code, Remcost } from '#database/rows';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { UserFacingError } from '#session/userFacingError';
import { kgsToPounds, poundsToKgs, product } from '#values/units';
import { lineColumnByWarehouseColumn, objectLineColumns, warehouseObjectColumns } from './objectColumns';
import type { ObjectLine } from './objectRecords';
import { KEPT_FOR_NEXT_SYNC, requestObjectChange, SAVE_FAILED, toRequestObject } from './objectRequests';

const toPounds = (kilograms: unknown) => kilograms && kgsToPounds(String(kilograms));
const toKilograms = (pounds: unknown) => pounds && poundsToKgs(String(pounds));

/** Adds the weight in the other unit. A form shows the weight in one unit only, but both are stored. */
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

/**
 * Returns size and weight of a job's line. A zero becomes blank, because the office may store "0.00" for an unknown
 * value.
 */
const measurementsOfLine = (line: ObjectLine): RowValues =>
  addMissingWeights(
    Object.fromEntries(
      measurements.map((property) => {
        // All of these columns hold texts, like `rckgs`.
        const column = objectLineColumns[property] as 'rckgs';
        return [column, Number(line[column]) === 0 ? '' : line[column]];
      }),
    ),
  );

/**
 * Returns a line of a job with the values for its form. What is missing in the line comes from its object in the
 * warehouse, because the form sends all its fields, and a blank field would delete the value there. For medium and
 * comments, the warehouse comes first.
 */
export function toFormLine(line: ObjectLine, object = line.code?.record): ObjectLine {
  const lineWithMeasurements = { ...line, ...measurementsOfLine(line) };
  const completedValues = (['title', 'maker', 'clientRef', ...measurements] as const).map((property) => {
    const column = objectLineColumns[property] as 'rcdesc';
    const objectColumn = warehouseObjectColumns[property] as 'cdesc';
    return [column, lineWithMeasurements[column] || object?.[objectColumn] || line[column]];
  });
  return {
    ...lineWithMeasurements,
    ...Object.fromEntries(completedValues),
    rcitemfinish: object?.cspecial || line.rcitemfinish,
    rcitemcomment: object?.ccomments || line.rcitemcomment,
  };
}

/**
 * Returns only those values of a form that the user has changed. A colleague may have changed the others since the form
 * was opened.
 */
export function pickChangedValues(row: RowValues, changedColumns: readonly string[]): RowValues {
  const columns = changedColumns.includes('cdate') ? [...changedColumns, 'cdateiso'] : changedColumns;
  return addMissingWeights(Object.fromEntries(columns.map((column) => [column, row[column]])));
}

/**
 * Converts values of a job's line to the columns of the warehouse. Some fields of the form have those columns already.
 */
function toCodeValues(values: RowValues): Partial<Code> {
  const codeColumnByLineColumn = new Map(
    [...lineColumnByWarehouseColumn].map(([codeColumn, lineColumn]) => [lineColumn, codeColumn]),
  );
  const codeValues = Object.entries(values).flatMap(([column, value]) => {
    const codeColumn = column.startsWith('rc')
      ? codeColumnByLineColumn.get(column)
      : column.replace('cdateiso', 'cdateISO');
    return codeColumn ? [[codeColumn, value]] : [];
  });
  return Object.fromEntries(codeValues);
}

/** Returns a line for an object of the warehouse that was found at a job, although it wasn't planned there. */
export const createLineFromObject = (object: Partial<Code>) => ({
  ...Object.fromEntries(
    [...lineColumnByWarehouseColumn].map(([codeColumn, lineColumn]) => [lineColumn, object[codeColumn as 'cdesc']]),
  ),
  ccode: object.ccode,
  cdesc: object.cdesc,
  ctype: 'Object',
  rcclientnumber: object.cextra,
  rcactuals: 'A',
});

/**
 * Adds the total weights, if the weight was changed. They differ from the weight if the line has a quantity of more
 * than 1.
 */
function addTotalWeights(values: RowValues, { rcest: quantity }: Remcost): RowValues {
  if (!('rckgs' in values)) return values;
  const calculateTotal = (weight: unknown) => (Number(quantity) > 1 ? product(String(weight), quantity, 2) : weight);
  return { ...values, rckgstotal: calculateTotal(values.rckgs), rclbstotal: calculateTotal(values.rclbs) };
}

/**
 * Stores a line as the office has returned it, but only the columns that the user has edited. The others may be out of
 * date, because changes on this device may still be pending. Returns whether the office has returned the line.
 */
async function storeReturnedLine(
  line: Remcost,
  editedValues: RowValues,
  { Reminvent = [] }: Updates,
): Promise<boolean> {
  const returnedLine = Reminvent.find(({ rcbarcode, riid }) =>
    line.rcbarcode ? rcbarcode === line.rcbarcode : riid === line.riid,
  );
  const editedColumns = Object.entries(returnedLine ?? {}).filter(([column]) => column in editedValues);
  if (returnedLine) await remcost.save({ ...Object.fromEntries(editedColumns), tableID: line.tableID });
  return !!returnedLine;
}

/** Returns the ids of the pending changes of an object. */
async function readPendingChangeIds({ tableID }: Code): Promise<number[]> {
  const conditions = [
    { name: 'stable', op: 'key', val: 'Code' },
    { name: 'sid', op: 'key', val: tableID },
  ] as const;
  return (await database.q({ table: 'Sync', conditions, fields: ['tableID'] })).map((change) => change.tableID);
}

/** Stores new values of an object on this device. Returns the ids of the pending changes that this has added. */
async function saveObjectCode(object: Code, values: Partial<Code>): Promise<number[]> {
  const idsBefore = await readPendingChangeIds(object);
  await code.save({ tableID: object.tableID, ...values });
  return (await readPendingChangeIds(object)).filter((id) => !idsBefore.includes(id));
}

/**
 * Saves the form of a job's line that has an object in the warehouse. The changes are stored on this device first, in
 * the line and in the copy of the object. Then the whole form is sent to the office. If that fails, the stored changes
 * are sent with the next sync. If it succeeds, the pending changes of the object are removed, because the office has
 * them already. Returns whether the form can be closed without losing anything.
 */
export async function saveObjectLine(
  line: Remcost | undefined,
  formValues: RowValues,
  changedColumns: readonly string[],
  object: Code | undefined,
  onConfirmed: () => unknown,
): Promise<boolean> {
  if (!line) throw new UserFacingError('The item is gone.');
  const { tableID, rcid, riid, rcinvent, rcbarcode, rpidnumber } = line;
  const editedValues = addTotalWeights(pickChangedValues(formValues, changedColumns), line);
  const lineValues = Object.entries(editedValues).filter(([column]) => column.startsWith('rc'));
  await remcost.save({ ...Object.fromEntries(lineValues), tableID });
  const addedChangeIds = object ? await saveObjectCode(object, toCodeValues(editedValues)) : [];
  // Without a copy of the object, fields of the warehouse are only in the form.
  const isStored = !!object || lineValues.length === Object.keys(editedValues).length;
  // If everything is stored, the user doesn't need a message for each item that they are offline.
  if (!changedColumns.length || (isStored && isOffline())) return true;
  const requestObject = toRequestObject({ ...formValues, ...editedValues, tableID, rcid, riid, rcinvent, rcbarcode });
  const isDone = await requestObjectChange(
    { type: 'SaveObject', rpidnumber, objects: [requestObject] },
    {
      failure: SAVE_FAILED,
      remark: isStored ? KEPT_FOR_NEXT_SYNC : undefined,
      done: async (updates) => {
        await database.del('Sync', { tidList: addedChangeIds });
        if (await storeReturnedLine(line, editedValues, updates)) onConfirmed();
      },
    },
  );
  return isDone || isStored;
}
