import { condition } from '#core/condition/condition';
import type { Updates } from '#core/sync/sync';
import type { RowValues } from '#core/toolkit/editor/field';
import { location, NO_LOCATION } from '#core/toolkit/lookup/location';
import { message } from '#core/view/dialogs/message';
import type { Code } from '#database/rows';
import {
  artworkFields,
  containerFields,
  groupAsDetails,
  measurementFields,
  referenceField,
} from '../editing/objectFields';
import { chooseContainer, openServerForm } from '../editing/objectForms';
import { showNoObjectMessage } from '../editing/packCommands';
import { warehouseObjectColumns } from '../records/objectColumns';
import {
  CASING_FAILED,
  createMoveRequest,
  refreshObject,
  requestObjectChange,
  SAVE_FAILED,
  SEARCH_FAILED,
  toRequestObject,
  toRequestObjects,
  UNPACK_FAILED,
  warehouseLocationValues,
} from '../records/objectRequests';
import { LOCATION_COLUMNS, PACKING_COLUMNS, readObjects, storeChangedColumns } from '../records/storedObjects';
import { refreshResults, searchAgain, tickedObjectIds } from './searchResults';

/** Stands in a request for the warehouse where a request for a job has its number. */
const NO_JOB = '0';

const numbersOf = (rows: readonly Code[]): string[] => rows.map(({ cnumber }) => cnumber);

/**
 * Stores and shows what the office has changed. The objects aren't ticked any more. The results are updated at once,
 * because the search that follows may fail.
 */
async function showConfirmedChange({ Code }: Updates, columns: readonly string[], text?: string): Promise<void> {
  tickedObjectIds.clear();
  if (text) void message.alert(text);
  await storeChangedColumns(Code, columns);
  await refreshResults();
}

/**
 * Has the office move objects to a location that the user selects. `sendAllColumns` is set on the page of a single
 * object: the request then contains its whole row, and "NULL" if the object is removed from its location.
 */
export async function locate(ids: readonly number[], sendAllColumns = false): Promise<void> {
  const selectedLocation = await location.locate();
  if (!selectedLocation) return;
  const rows = await readObjects(ids);
  if (!rows.length) return void message.alert('No Item Selected');
  const clocation = selectedLocation.code === NO_LOCATION ? '' : selectedLocation.code;
  const sentLocation = sendAllColumns ? selectedLocation.code : clocation;
  const requestObjects = sendAllColumns
    ? rows.map((row) => toRequestObject({ ...row, ...warehouseLocationValues(sentLocation) }))
    : toRequestObjects(numbersOf(rows));
  await requestObjectChange(createMoveRequest(requestObjects, sentLocation, 'inventory'), {
    failure: SEARCH_FAILED,
    // The office may confirm the move without returning the objects.
    done: ({ Code = rows.map(({ ctype, ccode }) => ({ ctype, ccode, clocation })) }) =>
      showConfirmedChange({ Code }, LOCATION_COLUMNS, 'Location Updated'),
    onAnswered: searchAgain,
    onJobSent: refreshResults,
  });
}

/**
 * What the user reads if objects can't be packed or unpacked: the texts for a single object without its number, for one
 * ticked object, and for several ones.
 */
const refusals = {
  packed: [
    'Object is already packed. Please unpack first',
    'Object %1 is already packed. Please unpack first',
    'Objects %1 are already packed. Please unpack first',
  ],
  unpacked: [
    'Object is already unpacked. Please pack first',
    'Object %1 is already unpacked. Please pack first',
    'Objects %1 are already unpacked. Please pack first',
  ],
} as const;

/**
 * Returns the numbers of these objects. If some of them are already packed or unpacked (`state`), tells the user so and
 * returns an empty list.
 */
async function checkPacking(state: keyof typeof refusals, ids: readonly number[]): Promise<string[]> {
  const rows = await readObjects(ids);
  const refusedNumbers = numbersOf(rows.filter(({ cpackapply }) => !!cpackapply === (state === 'packed')));
  if (!refusedNumbers.length) return numbersOf(rows);
  const [withoutNumber, forOneObject, forSeveralObjects] = refusals[state];
  const withNumbers = refusedNumbers.length > 1 ? forSeveralObjects : forOneObject;
  const text = tickedObjectIds.size ? withNumbers : withoutNumber;
  void message.alert(text, { params: refusedNumbers.join(', ') });
  return [];
}

/**
 * Returns the columns that packing has changed. The objects get the location of their container, if the office has
 * returned one.
 */
const changedByPacking = ({ Code = [] }: Updates): string[] =>
  Code.some(({ cextra, clocation }) => cextra === 'Container' && clocation)
    ? [...PACKING_COLUMNS, ...LOCATION_COLUMNS]
    : PACKING_COLUMNS;

/** Has the office pack objects into a container that the user selects or creates. */
export async function pack(ids: readonly number[]): Promise<void> {
  const numbers = await checkPacking('packed', ids);
  if (!numbers.length) return;
  await chooseContainer({
    columns: warehouseObjectColumns,
    draftKey: numbers.toSorted().join(' '),
    send: (values) =>
      requestObjectChange(
        { type: 'SetCasing', rpidnumber: NO_JOB, objects: [toRequestObject(values), ...toRequestObjects(numbers)] },
        {
          failure: CASING_FAILED,
          done(updates) {
            const text = values.caseid ? 'Case Assigned' : 'New Case Assigned';
            return showConfirmedChange(updates, changedByPacking(updates), text);
          },
          onAnswered: searchAgain,
        },
      ),
  });
}

/** Has the office take objects out of their containers. */
export async function unpack(ids: readonly number[]): Promise<void> {
  const numbers = await checkPacking('unpacked', ids);
  if (!numbers.length) return;
  await requestObjectChange(
    { type: 'UnPack', rpidnumber: NO_JOB, objects: toRequestObjects(numbers) },
    {
      failure: UNPACK_FAILED,
      done: (updates) => showConfirmedChange(updates, PACKING_COLUMNS, 'Item(s) Unpacked'),
      onAnswered: searchAgain,
    },
  );
}

/** Sends an edited object to the office. `values` are all values of its form, or all of its columns. */
const saveObject = ({ tableID, ctype, ccode }: Code, values: RowValues): Promise<boolean> =>
  requestObjectChange(
    { type: 'SaveObject', rpidnumber: NO_JOB, objects: [toRequestObject(values)] },
    {
      failure: SAVE_FAILED,
      async done(updates) {
        const isReturned = updates.Code?.some((row) => Number(row.tableID) === tableID);
        if (isReturned) {
          await showConfirmedChange(updates, Object.keys(values));
          return searchAgain();
        }
        // The office may confirm the change without returning the object.
        await showConfirmedChange({ Code: [{ ...values, ctype, ccode }] }, Object.keys(values), 'Object Modified');
      },
    },
  );

/** Opens the form for an object of the warehouse, with the latest data of the office. */
export async function edit(id: number): Promise<void> {
  const [storedObject] = await readObjects([id]);
  await refreshObject(storedObject?.cnumber ?? '');
  const [object] = await readObjects([id]);
  if (!object) return void showNoObjectMessage();
  const isContainer = object.cextra === 'Container';
  const fields = isContainer ? containerFields(warehouseObjectColumns) : artworkFields(warehouseObjectColumns, object);
  await openServerForm({
    title: 'Edit Object',
    table: 'Code',
    item: { ...object, cdateiso: object.cdateISO },
    values: [
      ...groupAsDetails({ ...referenceField(warehouseObjectColumns), hidden: isContainer }, ...fields),
      ...measurementFields(warehouseObjectColumns),
    ],
    send: (values) => saveObject(object, values),
  });
}

export const editCondition = (id: number) => condition.editObject(id, (object) => saveObject(object, { ...object }));
