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
import { chooseContainer, openOfficeForm } from '../editing/objectForms';
import { showNoObjectMessage } from '../editing/packCommands';
import { objectCodeColumns } from '../records/objectColumns';
import {
  CASING_FAILED,
  createCodeLocation,
  createMoveRequest,
  refreshObject,
  requestObjectChange,
  SAVE_FAILED,
  SEARCH_FAILED,
  toRequestObject,
  toRequestObjects,
  UNPACK_FAILED,
} from '../records/objectRequests';
import { LOCATION_COLUMNS, PACKING_COLUMNS, readObjects, storeChangedColumns } from '../records/storedObjects';
import { refreshResults, searchAgain, tickedObjectIds } from './searchResults';

const numbersOf = (rows: readonly Code[]): string[] => rows.map(({ cnumber }) => cnumber);

/** What the office has confirmed shows at once: the search that follows may fail. */
async function confirmed({ Code }: Updates, columns: readonly string[], text?: string): Promise<void> {
  tickedObjectIds.clear();
  if (text) void message.alert(text);
  await storeChangedColumns(Code, columns);
  await refreshResults();
}

/** The page of one object names it by its whole record, and says in a word that it stands nowhere. */
export async function locate(ids: readonly number[], isWhole = false): Promise<void> {
  const chosen = await location.locate();
  if (!chosen) return;
  const rows = await readObjects(ids);
  if (!rows.length) return void message.alert('No Item Selected');
  const clocation = chosen.code === NO_LOCATION ? '' : chosen.code;
  const place = isWhole ? chosen.code : clocation;
  const objects = isWhole
    ? rows.map((row) => toRequestObject({ ...row, ...createCodeLocation(place) }))
    : toRequestObjects(numbersOf(rows));
  await requestObjectChange(createMoveRequest(objects, place, 'inventory'), {
    failure: SEARCH_FAILED,
    // The office may say no more than yes.
    done: ({ Code = rows.map(({ ctype, ccode }) => ({ ctype, ccode, clocation })) }) =>
      confirmed({ Code }, LOCATION_COLUMNS, 'Location Updated'),
    onAnswered: searchAgain,
    onJobSent: refreshResults,
  });
}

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

/** The numbers of these objects; none when any of them is in that state already. */
async function numbersUnless(state: keyof typeof refusals, ids: readonly number[]): Promise<string[]> {
  const rows = await readObjects(ids);
  const wrong = numbersOf(rows.filter(({ cpackapply }) => !!cpackapply === (state === 'packed')));
  if (!wrong.length) return numbersOf(rows);
  const [unnamed, one, several] = refusals[state];
  void message.alert(tickedObjectIds.size ? (wrong.length > 1 ? several : one) : unnamed, { params: wrong.join(', ') });
  return [];
}

/** What is packed goes where its container stands, if that is known. */
const columnsPacked = ({ Code = [] }: Updates): string[] =>
  Code.some(({ cextra, clocation }) => cextra === 'Container' && clocation)
    ? [...PACKING_COLUMNS, ...LOCATION_COLUMNS]
    : PACKING_COLUMNS;

export async function pack(ids: readonly number[]): Promise<void> {
  const numbers = await numbersUnless('packed', ids);
  if (!numbers.length) return;
  await chooseContainer({
    columns: objectCodeColumns,
    draftKey: numbers.toSorted().join(' '),
    send: (entry) =>
      requestObjectChange(
        { type: 'SetCasing', rpidnumber: '0', objects: [toRequestObject(entry), ...toRequestObjects(numbers)] },
        {
          failure: CASING_FAILED,
          done: (updates) =>
            confirmed(updates, columnsPacked(updates), entry.caseid ? 'Case Assigned' : 'New Case Assigned'),
          onAnswered: searchAgain,
        },
      ),
  });
}

export async function unpack(ids: readonly number[]): Promise<void> {
  const numbers = await numbersUnless('unpacked', ids);
  if (!numbers.length) return;
  await requestObjectChange(
    { type: 'UnPack', rpidnumber: '0', objects: toRequestObjects(numbers) },
    {
      failure: UNPACK_FAILED,
      done: (updates) => confirmed(updates, PACKING_COLUMNS, 'Item(s) Unpacked'),
      onAnswered: searchAgain,
    },
  );
}

/** The entry says all of the form, or of the object. */
const saveObject = ({ tableID, ctype, ccode }: Code, entry: RowValues): Promise<boolean> =>
  requestObjectChange(
    { type: 'SaveObject', rpidnumber: '0', objects: [toRequestObject(entry)] },
    {
      failure: SAVE_FAILED,
      async done(updates) {
        if (updates.Code?.some((row) => Number(row.tableID) === tableID)) {
          await confirmed(updates, Object.keys(entry));
          return searchAgain();
        }
        // The office may say no more than yes.
        await confirmed({ Code: [{ ...entry, ctype, ccode }] }, Object.keys(entry), 'Object Modified');
      },
    },
  );

export async function edit(id: number): Promise<void> {
  const [known] = await readObjects([id]);
  await refreshObject(known?.cnumber ?? '');
  const [row] = await readObjects([id]);
  if (!row) return void showNoObjectMessage();
  const isCase = row.cextra === 'Container';
  const own = isCase ? containerFields(objectCodeColumns) : artworkFields(objectCodeColumns, row);
  await openOfficeForm({
    title: 'Edit Object',
    table: 'Code',
    item: { ...row, cdateiso: row.cdateISO },
    values: [
      ...groupAsDetails({ ...referenceField(objectCodeColumns), hidden: isCase }, ...own),
      ...measurementFields(objectCodeColumns),
    ],
    send: (entry) => saveObject(row, entry),
  });
}

export const editCondition = (id: number) => condition.editObject(id, (object) => saveObject(object, { ...object }));
