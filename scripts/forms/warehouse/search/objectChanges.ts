/*
 * Carries out the user's changes to warehouse objects: moving, packing, unpacking and editing
 * them. Commands that take row IDs read the rows on this device first, and stop if there is
 * nothing to change. The request goes through `requestObjectChange`, which calls `onDone` only if
 * the server has confirmed the change. `storeAndShowChange` then copies the new values to this
 * device's warehouse rows and items of jobs, and refreshes the results. The ticks of the search
 * results are shared state: they are cleared here only after a confirmed change.
 */
import { condition } from '#core/condition/condition';
import type { Updates } from '#core/sync/sync';
import type { RowValues } from '#core/toolkit/editor/field';
import { location, NO_LOCATION } from '#core/toolkit/lookup/location';
import { message } from '#core/view/dialogs/message';
import type { ReferenceData } from '#database/rows';
import {
  artworkFields,
  containerFields,
  groupAsDetails,
  measurementFields,
  referenceField,
} from '../editing/objectFields';
import { chooseContainer, openFormSavedOnServer } from '../editing/objectForms';
import { showNoObjectMessage } from '../editing/packCommands';
import { warehouseObjectColumns } from '../records/objectColumns';
import {
  ADD_OR_PACK_FAILED,
  createMoveRequest,
  numbersForRequest,
  refreshObject,
  requestObjectChange,
  rowForRequest,
  SAVE_FAILED,
  SEARCH_OR_MOVE_FAILED,
  UNPACK_FAILED,
  warehouseLocationValues,
} from '../records/objectRequests';
import {
  LOCATION_COLUMNS,
  PACKING_COLUMNS,
  readObjects,
  storeChangesInWarehouseAndJobs,
} from '../records/storedObjects';
import { refreshResults, searchAgain, tickedObjectIds } from './searchResults';

const NO_JOB = '0';

const numbersOf = (objects: readonly ReferenceData[]): string[] => objects.map(({ cnumber }) => cnumber);

/** The results are updated at once, because the new search that follows may fail. */
async function storeAndShowChange({ Code }: Updates, columns: readonly string[], text?: string): Promise<void> {
  tickedObjectIds.clear();
  // Not awaited, so that the rows are stored while the text is still on the screen.
  if (text) void message.alert(text);
  await storeChangesInWarehouseAndJobs(Code, columns);
  await refreshResults();
}

/**
 * On the page of a single object, `sendAllColumns` is set. The request then has the whole row of the object, and "NULL"
 * if the object is removed from its location.
 */
export async function locate(ids: readonly number[], sendAllColumns = false): Promise<void> {
  const selectedLocation = await location.locate();
  if (!selectedLocation) return;
  const objects = await readObjects(ids);
  if (!objects.length) return void message.alert('No Item Selected');
  // `newLocation` is what this device stores, so it is empty for a removal even if the request has
  // the code of `NO_LOCATION`.
  const newLocation = selectedLocation.code === NO_LOCATION ? '' : selectedLocation.code;
  const sentLocation = sendAllColumns ? selectedLocation.code : newLocation;
  const requestObjects = sendAllColumns
    ? objects.map((object) => rowForRequest({ ...object, ...warehouseLocationValues(sentLocation) }))
    : numbersForRequest(numbersOf(objects));
  // Used only if the reply has no `Code` at all. `ctype` and `ccode` are needed to find the stored
  // copies. There is no date or time in these rows, so the stored ones stay as they are.
  const movedObjects = objects.map(({ ctype, ccode }) => ({ ctype, ccode, clocation: newLocation }));
  await requestObjectChange(createMoveRequest(requestObjects, sentLocation, 'inventory'), {
    failure: SEARCH_OR_MOVE_FAILED,
    // The server may confirm the move without returning the objects.
    onDone: ({ Code: returnedObjects = movedObjects }) =>
      storeAndShowChange({ Code: returnedObjects }, LOCATION_COLUMNS, 'Location Updated'),
    onReply: searchAgain,
    onJobSent: refreshResults,
  });
}

/** The first text is for a single object, whose number the user sees anyway. */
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
 * If any of these objects is packed already (or unpacked, depending on `refusedState`), tells the user so and returns
 * an empty list, so that nothing is changed.
 */
async function readNumbersIfNone(refusedState: keyof typeof refusals, ids: readonly number[]): Promise<string[]> {
  const objects = await readObjects(ids);
  // An empty container number counts as unpacked.
  const refusedObjects = objects.filter(({ cpackapply: containerNumber }) => {
    const state = containerNumber ? 'packed' : 'unpacked';
    return state === refusedState;
  });
  // If none of the rows exists any more, this list is empty as well, and the callers stop without
  // a message.
  if (!refusedObjects.length) return numbersOf(objects);
  const [withoutNumber, forOneObject, forSeveralObjects] = refusals[refusedState];
  const withNumbers = refusedObjects.length > 1 ? forSeveralObjects : forOneObject;
  // With ticked objects, two refused ones numbered 7 and 12 lead to the third text, with "7, 12"
  // as its parameter. Without ticks, the first text is used, which has no placeholder.
  const text = tickedObjectIds.size ? withNumbers : withoutNumber;
  void message.alert(text, { params: numbersOf(refusedObjects).join(', ') });
  return [];
}

/** If the server has returned a container with a location, the objects in it have got this location, too. */
function columnsChangedByPacking({ Code: returnedObjects = [] }: Updates): string[] {
  const hasContainerLocation = returnedObjects.some(({ cextra, clocation }) => cextra === 'Container' && clocation);
  // Items of jobs get only the columns listed here, so without the location columns they would
  // stay at their old location. Warehouse rows take over whatever was returned.
  return hasContainerLocation ? [...PACKING_COLUMNS, ...LOCATION_COLUMNS] : PACKING_COLUMNS;
}

export async function pack(ids: readonly number[]): Promise<void> {
  const numbers = await readNumbersIfNone('packed', ids);
  if (!numbers.length) return;
  // The numbers are sorted so that the draft key doesn't depend on their order: 7 and 12 give "12
  // 7" either way, because they are sorted as text.
  await chooseContainer({
    columns: warehouseObjectColumns,
    draftKey: numbers.toSorted().join(' '),
    // The row of the container comes first in `objects`, followed by the bare numbers of the
    // objects to pack.
    send: (values) =>
      requestObjectChange(
        { type: 'SetCasing', rpidnumber: NO_JOB, objects: [rowForRequest(values), ...numbersForRequest(numbers)] },
        {
          failure: ADD_OR_PACK_FAILED,
          onDone(updates) {
            // Only the text depends on this. The request is the same for a new container and an
            // existing one.
            const isExistingContainer = !!values.caseid;
            const text = isExistingContainer ? 'Case Assigned' : 'New Case Assigned';
            return storeAndShowChange(updates, columnsChangedByPacking(updates), text);
          },
          onReply: searchAgain,
        },
      ),
  });
}

export async function unpack(ids: readonly number[]): Promise<void> {
  const numbers = await readNumbersIfNone('unpacked', ids);
  if (!numbers.length) return;
  await requestObjectChange(
    { type: 'UnPack', rpidnumber: NO_JOB, objects: numbersForRequest(numbers) },
    {
      failure: UNPACK_FAILED,
      // The location columns aren't passed, so items of jobs keep their location even if the reply
      // contains another one.
      onDone: (updates) => storeAndShowChange(updates, PACKING_COLUMNS, 'Item(s) Unpacked'),
      onReply: searchAgain,
    },
  );
}

const saveObject = ({ tableID, ctype, ccode }: ReferenceData, values: RowValues): Promise<boolean> =>
  requestObjectChange(
    { type: 'SaveObject', rpidnumber: NO_JOB, objects: [rowForRequest(values)] },
    {
      failure: SAVE_FAILED,
      // Without the object in the reply, the row to store is built from the sent values. `ctype`
      // and `ccode` come last, so that the object's own key finds the stored copy. There is no
      // `onReply`, so a refusal starts no new search.
      async onDone(updates) {
        // Converted to a number, because the strict comparison would fail for an ID received as
        // text.
        const isReturned = updates.Code?.some((row) => Number(row.tableID) === tableID);
        if (isReturned) {
          await storeAndShowChange(updates, Object.keys(values));
          return searchAgain();
        }
        // The server has confirmed the change without returning the object.
        await storeAndShowChange({ Code: [{ ...values, ctype, ccode }] }, Object.keys(values), 'Object Modified');
      },
    },
  );

export async function edit(id: number): Promise<void> {
  const [storedObject] = await readObjects([id]);
  // Without a stored row or number, this requests nothing.
  await refreshObject(storedObject?.cnumber ?? '');
  // Read again, because the refresh may have changed the row, and the form must start from the new
  // values.
  const [object] = await readObjects([id]);
  if (!object) return void showNoObjectMessage();
  const isContainer = object.cextra === 'Container';
  const fields = isContainer ? containerFields(warehouseObjectColumns) : artworkFields(warehouseObjectColumns, object);
  await openFormSavedOnServer({
    title: 'Edit Object',
    table: 'Code',
    item: { ...object, cdateiso: object.cdateISO }, // the form spells this column in lower case
    values: [
      ...groupAsDetails({ ...referenceField(warehouseObjectColumns), hidden: isContainer }, ...fields),
      ...measurementFields(warehouseObjectColumns),
    ],
    send: (values) => saveObject(object, values),
  });
}

/**
 * The whole row is passed as the values, so all its columns count as changed when items of jobs
 * are updated.
 */
export const editCondition = (id: number) => condition.editObject(id, (object) => saveObject(object, { ...object }));
