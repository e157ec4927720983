import type { OfficeRow } from '../company/createRows';
import type { OfficeDatabase } from '../officeDatabase';

/*
 * A work of art ("object") has two kinds of rows: one in the warehouse (table `Code`), and a line in each job of which
 * it is a part (table `Reminvent`). The line has the object's code in `inid`.
 */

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

export const toWarehouseColumns = (line: OfficeRow): OfficeRow =>
  Object.fromEntries(
    columnPairs.flatMap(([lineColumn, column]) => (lineColumn in line ? [[column, line[lineColumn]!]] : [])),
  );

export const toLineColumns = (object: OfficeRow): OfficeRow =>
  Object.fromEntries(
    columnPairs.flatMap(([lineColumn, column]) => (column in object ? [[lineColumn, object[column]!]] : [])),
  );

/** A key belongs to one object, but several objects may have the same number. */
export function findObjects(
  database: OfficeDatabase,
  { rowid, riid, objectnumber, cnumber, rcbarcode }: OfficeRow,
): OfficeRow[] {
  const object = rowid ? database.find('Code', rowid)?.row : objectOfLine(database, riid);
  return object ? [object] : findObjectsByNumber(database, objectnumber || cnumber || rcbarcode);
}

/** If no object has this number, it may be a customer's own reference (`cshort`). */
export function findObjectsByNumber(database: OfficeDatabase, number = ''): OfficeRow[] {
  const objects = database.rows('Code').filter(({ ctype }) => ctype === 'Object');
  const findBy = (column: string) =>
    objects.filter((row) => number && row[column]?.toUpperCase() === number.toUpperCase());
  const objectsWithNumber = findBy('cnumber');
  return objectsWithNumber.length ? objectsWithNumber : findBy('cshort');
}

export const findObjectByCode = (database: OfficeDatabase, code: string | undefined): OfficeRow | undefined =>
  database.rows('Code').find(({ ctype, ccode }) => ctype === 'Object' && ccode === code);

export const objectOfLine = (database: OfficeDatabase, riid: string | undefined): OfficeRow | undefined =>
  findObjectByCode(database, database.find('Reminvent', riid)?.row.inid);

/** Includes the contents of containers within the container. */
export const contentsOf = (database: OfficeDatabase, { cnumber: containerNumber }: OfficeRow): OfficeRow[] =>
  database
    .rows('Code')
    .filter(({ ctype, cpackapply }) => ctype === 'Object' && containerNumber && cpackapply === containerNumber)
    .flatMap((object) => [object, ...contentsOf(database, object)]);

/**
 * `changes` has the columns of the warehouse. The condition isn't changed in the jobs, because each crew notes there
 * how it has found the object.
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
