import type { OfficeRow } from '../company/createRows';
import type { OfficeDatabase } from '../officeDatabase';

/** An object stands in the books twice: as the warehouse knows it, and as a line of the job that it belongs to. */
const columns: [line: string, code: string][] = [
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

export const convertColumns = (cells: OfficeRow, from: 0 | 1): OfficeRow =>
  Object.fromEntries(columns.flatMap((pair) => (pair[from] in cells ? [[pair[1 - from]!, cells[pair[from]]!]] : [])));

/** An object that comes with its key is that one, whoever else bears its number. */
export function findObjects(
  books: OfficeDatabase,
  { rowid, riid, objectnumber, cnumber, rcbarcode }: OfficeRow,
): OfficeRow[] {
  const known = rowid ? books.find('Code', rowid)?.row : objectOfLine(books, riid);
  return known ? [known] : findObjectsByNumber(books, objectnumber || cnumber || rcbarcode);
}

/** A line names an object by its code, a label by its number or by the client's reference. */
export function findObjectsByNumber(books: OfficeDatabase, name = ''): OfficeRow[] {
  const objects = books.rows('Code').filter(({ ctype }) => ctype === 'Object');
  const by = (column: string) => objects.filter((row) => name && row[column]?.toUpperCase() === name.toUpperCase());
  return by('cnumber').length ? by('cnumber') : by('cshort');
}

export const findObjectByCode = (books: OfficeDatabase, code: string | undefined): OfficeRow | undefined =>
  books.rows('Code').find(({ ctype, ccode }) => ctype === 'Object' && ccode === code);

export const objectOfLine = (books: OfficeDatabase, riid: string | undefined): OfficeRow | undefined =>
  findObjectByCode(books, books.find('Reminvent', riid)?.row.inid);

/** Also what is in a container within the container. */
export const contentsOf = (books: OfficeDatabase, { cnumber }: OfficeRow): OfficeRow[] =>
  books
    .rows('Code')
    .filter(({ ctype, cpackapply }) => ctype === 'Object' && cnumber && cpackapply === cnumber)
    .flatMap((object) => [object, ...contentsOf(books, object)]);

/** Changes objects in both places; the columns are those of the warehouse. What a crew has noted of one is its line's own. */
export function changeObjects(books: OfficeDatabase, user: string, objects: OfficeRow[], cells: OfficeRow) {
  const codes = new Set(objects.map(({ ccode }) => ccode));
  const lines = books.rows('Reminvent').filter(({ rctype, inid }) => rctype === 'Object' && codes.has(inid));
  const { rccondition: _, ...shared } = convertColumns(cells, 1);
  return {
    Code: [...new Set(objects)].map(({ rowid }) => books.save('Code', { ...cells, rowid: rowid! }, user).row),
    Reminvent: lines.map(({ riid }) => books.save('Reminvent', { ...shared, riid: riid! }, user).row),
  };
}
