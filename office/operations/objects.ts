import { plainDates } from '#values/time/dates';
import type { RowsByTable } from '../company/company';
import type { OfficeRow } from '../company/createRows';
import type { OfficeDatabase } from '../officeDatabase';
import {
  changeObjects,
  contentsOf,
  findObjectByCode,
  findObjects,
  objectOfLine,
  toLineColumns,
  toWarehouseColumns,
} from './objectTables';
import type { OperationHandler, UserOperation } from './operationHandler';

/*
 * The operations for works of art and their containers. The columns of a warehouse object that matter most here:
 *  - `cnumber` is its number, which is also on its label, such as "20001A"
 *  - `cextra` is its kind: "Artwork", "Component" (a part of a work of art) or "Container"
 *  - `cpackapply` is the number of the container in which it is packed
 *  - `clocation` is its location in the warehouse
 */

const isObject = ({ ctype }: OfficeRow) => ctype === 'Object';

/** Other operations come from a page of the warehouse. */
const isForJob = ({ fields }: UserOperation): boolean =>
  fields.ObjectTable === 'reminvent' || !['', '0', undefined].includes(fields.rpidnumber);

/** When objects of a job are moved, the request has the keys of their lines in place of their numbers. */
function findRequestedObjects(database: OfficeDatabase, { fields, lists }: UserOperation): OfficeRow[] {
  const hasLineKeys = fields.Type === 'SetLocations' && fields.ObjectTable === 'reminvent';
  return (lists.Objects ?? []).flatMap((entry) =>
    hasLineKeys ? (objectOfLine(database, entry.objectnumber) ?? []) : findObjects(database, entry),
  );
}

const isLineOfJob = ({ rpidnumber }: OfficeRow, { fields, lists }: UserOperation): boolean =>
  rpidnumber === (fields.rpidnumber || lists.Objects?.[0]?.rpidnumber);

const selectReplyRows = (
  operation: UserOperation,
  { Code, Reminvent }: Record<'Code' | 'Reminvent', OfficeRow[]>,
): RowsByTable =>
  isForJob(operation) ? { Code, Reminvent: Reminvent.filter((line) => isLineOfJob(line, operation)) } : { Code };

const changeAndReply = (
  database: OfficeDatabase,
  operation: UserOperation,
  changes: OfficeRow,
  objects = findRequestedObjects(database, operation),
): RowsByTable => selectReplyRows(operation, changeObjects(database, operation.user, objects, changes));

const createMove = (clocation: string): OfficeRow => ({
  clocation,
  clocdate: plainDates.toDefault(),
  clocdateISO: plainDates.toIso(),
  cloctime: plainDates.toLongTime(),
});

/** Some pages send "NULL" or "N/A" for no location or pallet. */
const parseTarget = (text = ''): string => (text === 'NULL' || text === 'N/A' ? '' : text);

export const setLocations: OperationHandler = ({ database }, operation) => {
  const location = parseTarget(operation.fields.Location);
  const exists = database.rows('Code').some(({ ctype, ccode }) => ctype === 'Location' && ccode === location);
  if (location && !exists) return `FALSE There is no location ${location}.`;
  const movedObjects = findRequestedObjects(database, operation).flatMap((object) => [
    object,
    ...contentsOf(database, object),
  ]);
  return changeAndReply(database, operation, createMove(location), movedObjects);
};

/** `cpackapplymore` lists all containers of an object, the outermost last: "30001P,30005P". */
export const setPallet: OperationHandler = ({ database }, operation) => ({
  Code: findRequestedObjects(database, operation).flatMap((object) => {
    const cpackapplymore = [object.cpackapply, parseTarget(operation.fields.Pallet)].filter(Boolean).join();
    return changeObjects(database, operation.user, [object], { cpackapplymore }).Code;
  }),
});

export const unpack: OperationHandler = ({ database }, operation) =>
  changeAndReply(database, operation, { cpackapply: '', cpackapplymore: '', cpacktype: '' });

/** For example "20004A" for a work of art, "20005B" for a component of one, and "30003P" for a container. */
function createObjectNumber(database: OfficeDatabase, letter: 'A' | 'B' | 'P'): string {
  const firstDigit = letter === 'P' ? '3' : '2';
  const usedNumbers = database
    .rows('Code')
    .filter((row) => isObject(row) && row.cnumber?.startsWith(firstDigit))
    .map(({ cnumber }) => Number.parseInt(cnumber!, 10));
  return `${Math.max(...usedNumbers, Number(firstDigit) * 10_000) + 1}${letter}`;
}

const addWarehouseObject = (database: OfficeDatabase, user: string, values: OfficeRow): OfficeRow => {
  const { row } = database.save('Code', { ctype: 'Object', ...values }, user);
  return database.save('Code', { rowid: row.rowid!, ccode: row.rowid! }, user).row;
};

const addLine = (
  database: OfficeDatabase,
  { user, fields }: UserOperation,
  object: OfficeRow,
  entryId = '',
): OfficeRow =>
  database.save(
    'Reminvent',
    {
      rpidnumber: fields.rpidnumber!,
      rctype: 'Object',
      rcinvent: 'Y',
      rcactuals: 'A',
      rcest: '1',
      inid: object.ccode!,
      rcdiary: entryId,
      ...toLineColumns(object),
    },
    user,
  ).row;

/** Location and container are missing, because they have their own operations. */
const editableColumns =
  `cdesc cpacktypelist cspecial ciso ccomments cdepth cwidth cheight ckgs clbs ccondition cprojno csidemark
  csource cdate cdateISO cseal1 cseal2 cseal3 cseal4 cseal5 cseal6`.split(/\s+/);

/**
 * Depending on the form, the values are sent under the columns of the warehouse, under those of a job's line, or as
 * `caselength`, `casewidth` …
 */
function readFormValues(entry: OfficeRow): OfficeRow {
  const caseSize = { cdepth: entry.caselength, cwidth: entry.casewidth, cheight: entry.caseheight };
  const sentValues = { ...caseSize, ...entry, ...toWarehouseColumns(entry), cdateISO: entry.cdateiso };
  return Object.fromEntries(
    Object.entries(sentValues).filter(([column, value]) => editableColumns.includes(column) && value !== undefined),
  ) as OfficeRow;
}

/** The first entry of the request is the container: an existing one if it has a `caseid`, otherwise a new one. */
export const setCasing: OperationHandler = ({ database }, operation) => {
  const { user } = operation;
  const [containerEntry = {}] = operation.lists.Objects ?? [];
  const existingContainer = findObjectByCode(database, containerEntry.caseid);
  const objects = findRequestedObjects(database, operation);
  if (containerEntry.caseid && existingContainer?.cextra !== 'Container') return 'FALSE The container was not found.';
  const contents = objects.flatMap((object) => contentsOf(database, object));
  if (existingContainer && [...objects, ...contents].includes(existingContainer))
    return 'FALSE A container can not be packed into itself.';
  const container =
    existingContainer ??
    addWarehouseObject(database, user, {
      ...readFormValues(containerEntry),
      cextra: 'Container',
      clocation: objects[0]?.clocation ?? '',
      cnumber: createObjectNumber(database, 'P'),
    });
  const move = container.clocation ? createMove(container.clocation) : undefined;
  const packedRows = changeObjects(database, user, objects, {
    cpackapply: container.cnumber!,
    cpackapplymore: '',
    cpacktype: container.cpacktypelist ?? '',
    ...move,
  });
  const movedRows = move ? changeObjects(database, user, contents, move) : { Code: [], Reminvent: [] };
  const isNewInJob = !existingContainer && isForJob(operation);
  const containerLines = isNewInJob ? [addLine(database, operation, container, containerEntry.diary)] : [];
  return selectReplyRows(operation, {
    Code: [container, ...packedRows.Code, ...movedRows.Code],
    Reminvent: [...containerLines, ...packedRows.Reminvent, ...movedRows.Reminvent],
  });
};

export const saveObject: OperationHandler = ({ database }, operation) => {
  const [entry = {}] = operation.lists.Objects ?? [];
  const { riid, rckgstotal, rclbstotal } = entry;
  const isLine = !!database.find('Reminvent', riid);
  // The warehouse has no total weights. Store them in the line first, so that the reply contains the new ones.
  if (isLine && rckgstotal && rclbstotal)
    database.save('Reminvent', { riid: riid!, rckgstotal, rclbstotal }, operation.user);
  const [object] = findObjects(database, entry);
  if (object) return changeAndReply(database, operation, readFormValues(entry), [object]);
  // A job may have a line whose object isn't in the warehouse.
  if (!isLine) return 'FALSE The object was not found.';
  const lineValues = { ...toLineColumns(readFormValues(entry)), riid: riid! };
  return { Reminvent: [database.save('Reminvent', lineValues, operation.user).row] };
};

const createAddOperation =
  (cextra: 'Artwork' | 'Component'): OperationHandler =>
  ({ database }, operation) => {
    const [entry = {}] = operation.lists.Objects ?? [];
    const cnumber = createObjectNumber(database, cextra === 'Artwork' ? 'A' : 'B');
    const values = { ...toWarehouseColumns(entry), cextra, cnumber };
    const object = addWarehouseObject(database, operation.user, values);
    return { Code: [object], Reminvent: [addLine(database, operation, object, entry.diary)] };
  };

export const addArtwork = createAddOperation('Artwork');
export const addComponent = createAddOperation('Component');

const MAX_COPIES = 10;

/** The copies are works of their own, such as a series of prints, or new components of the original. */
export const createCopies: OperationHandler = ({ database }, operation) => {
  const [entry = {}] = operation.lists.Objects ?? [];
  const originalLine = database.rows('Reminvent').find(({ rcbarcode }) => rcbarcode && rcbarcode === entry.rcbarcode);
  if (!originalLine) return 'FALSE The object was not found.';
  const isComponent = entry.component === 'true';
  const createCopy = () => {
    const values = {
      ...toWarehouseColumns(originalLine),
      cnumber: createObjectNumber(database, isComponent ? 'B' : 'A'),
    };
    // A component has the number of its work of art in `cdeftype`.
    const componentValues: OfficeRow = isComponent ? { cextra: 'Component', cdeftype: entry.rcbarcode! } : {};
    return addWarehouseObject(database, operation.user, { ...values, ...componentValues });
  };
  const copies = Array.from({ length: Math.min(Number(entry.copies) || 0, MAX_COPIES) }, createCopy);
  return { Code: copies, Reminvent: copies.map((object) => addLine(database, operation, object, entry.diary)) };
};

const DEFAULT_TYPES = 'Container,Crate,Inventory,Location,Object,Storage';

/**
 * Also returns what is in the found containers and locations. After "Partial:", a part of the number is enough. After
 * "Location:", only locations are found whose code begins with the text.
 */
export const findByBarcode: OperationHandler = ({ database }, { fields }) => {
  const [, prefix, typedText = ''] = /^(Partial:|Location:)?(.*)$/s.exec(fields.Barcode ?? '') ?? [];
  const number = typedText.trim().toUpperCase();
  if (!number) return {};
  const codes = database.rows('Code');
  if (prefix === 'Location:') {
    const locations = codes.filter(
      ({ ctype, ccode }) => ctype === 'Location' && ccode?.toUpperCase().startsWith(number),
    );
    return { Code: locations };
  }
  const types = (fields.BarcodeType || DEFAULT_TYPES).split(',');
  // A container may have two rows: one as an object, and one of the type "Container" for a pick list.
  const isForPickList = ({ ctype, ccode }: OfficeRow) => ctype === 'Container' && !!findObjectByCode(database, ccode);
  const searchedRows = codes.filter((row) => types.includes(row.ctype!) && !isForPickList(row));
  const isMatch = (value = '') =>
    prefix === 'Partial:' ? value.toUpperCase().includes(number) : value.toUpperCase() === number;
  const matchingRows = searchedRows.filter((row) => [row.cnumber, row.ccode, row.cshort, row.ciso].some(isMatch));
  const contents = searchedRows.filter(
    (row) => !matchingRows.includes(row) && [row.cpackapply, row.clocation].some(isMatch),
  );
  return { Code: fields.SelfOnly === 'Y' ? matchingRows : [...matchingRows, ...contents] };
};
