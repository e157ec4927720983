import type { OfficeRow } from '../company/createRows';
import type { OfficeDatabase } from '../officeDatabase';

/*
 * A work of art ("object") has two kinds of rows: one in the warehouse (table `Code`), and a line in each job of which
 * it is a part (table `Reminvent`). The line has the object's code in `inid`.
 */

/** The columns that have the same value in the line of a job and in the warehouse. */
const columnPairs: [lineColumn: string, warehouseColumn: string][] = [
  ['rcbarcode', 'cnumber'],
  ['rcclientnumber', 'cextra'],
  ['rcdesc', 'cdesc'],
  ['rcitemmake', 'cpacktypelist'],
  ['rcitemfinish', 'cspecial'],
  ['rcclientref', 'ciso'],
  ['rcitemcomment', 'ccomments'],
  ['rcparent', 'cdeftype'],
  ['rcpackshortcut', 'cpackapply'],
  ['rcpacktype', 'cpacktype'],
  ['rclocation', 'clocation'],
  ['rclocdate', 'clocdate'],
  ['rclocdateISO', 'clocdateISO'],
  ['rcloctime', 'cloctime'],
  ['rcdepth', 'cdepth'],
  ['rcwidth', 'cwidth'],
  ['rcheight', 'cheight'],
  ['rckgs', 'ckgs'],
  ['rclbs', 'clbs'],
  ['rccondition', 'ccondition'],
];

/** Returns the values of a job's line under the columns of the warehouse. */
export const toWarehouseColumns = (line: OfficeRow): OfficeRow =>
  Object.fromEntries(
    columnPairs.flatMap(([lineColumn, column]) => (lineColumn in line ? [[column, line[lineColumn]!]] : [])),
  );

/** Returns the values of a warehouse object under the columns of a job's line. */
export const toLineColumns = (object: OfficeRow): OfficeRow =>
  Object.fromEntries(
    columnPairs.flatMap(([lineColumn, column]) => (column in object ? [[lineColumn, object[column]!]] : [])),
  );

/**
 * Returns the objects that an entry of a request means. With a key, this is exactly one. With only a number, there may
 * be several.
 */
export function findObjects(
  database: OfficeDatabase,
  { rowid, riid, objectnumber, cnumber, rcbarcode }: OfficeRow,
): OfficeRow[] {
  const object = rowid ? database.find('Code', rowid)?.row : objectOfLine(database, riid);
  return object ? [object] : findObjectsByNumber(database, objectnumber || cnumber || rcbarcode);
}

/** Finds objects by their number, such as "20001A", or else by the reference that the customer has given them. */
export function findObjectsByNumber(database: OfficeDatabase, number = ''): OfficeRow[] {
  const objects = database.rows('Code').filter(({ ctype }) => ctype === 'Object');
  const findBy = (column: string) =>
    objects.filter((row) => number && row[column]?.toUpperCase() === number.toUpperCase());
  const objectsWithNumber = findBy('cnumber');
  return objectsWithNumber.length ? objectsWithNumber : findBy('cshort');
}

/** Finds an object of the warehouse by its code, which the lines of jobs have in `inid`. */
export const findObjectByCode = (database: OfficeDatabase, code: string | undefined): OfficeRow | undefined =>
  database.rows('Code').find(({ ctype, ccode }) => ctype === 'Object' && ccode === code);

/** Returns the object to which the line of a job belongs. `riid` is the key of the line. */
export const objectOfLine = (database: OfficeDatabase, riid: string | undefined): OfficeRow | undefined =>
  findObjectByCode(database, database.find('Reminvent', riid)?.row.inid);

/** Returns everything that is packed in a container, including the contents of containers within it. */
export const contentsOf = (database: OfficeDatabase, { cnumber: containerNumber }: OfficeRow): OfficeRow[] =>
  database
    .rows('Code')
    .filter(({ ctype, cpackapply }) => ctype === 'Object' && containerNumber && cpackapply === containerNumber)
    .flatMap((object) => [object, ...contentsOf(database, object)]);

/**
 * Changes objects in the warehouse and in the jobs, and returns the changed rows of both. `changes` has the columns of
 * the warehouse. The condition isn't changed in the jobs, because each crew notes there how it has found the object.
 */
export function changeObjects(database: OfficeDatabase, user: string, objects: OfficeRow[], changes: OfficeRow) {
  const codes = new Set(objects.map(({ ccode }) => ccode));
  const lines = database.rows('Reminvent').filter(({ rctype, inid }) => rctype === 'Object' && codes.has(inid));
  const { rccondition: _, ...lineChanges } = toLineColumns(changes);
  return {
    Code: [...new Set(objects)].map(({ rowid }) => database.save('Code', { ...changes, rowid: rowid! }, user).row),
    Reminvent: lines.map(({ riid }) => database.save('Reminvent', { ...lineChanges, riid: riid! }, user).row),
  };
}
