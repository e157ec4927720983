import type { Code } from '#database/rows';

/** One row as the office keeps it and sends it: local column names, all values text. */
export type OfficeRow = Record<string, string>;

/** A small table written out: its columns once, then one line for each row. Empty cells are left out. */
export const createRows = <Row>(columns: (keyof Row & string)[], lines: string[][]): OfficeRow[] =>
  lines.map((line) =>
    Object.fromEntries(columns.flatMap((column, place) => (line[place] ? [[column, line[place]]] : []))),
  );

const inOrder = (rows: OfficeRow[]): OfficeRow[] =>
  rows.map((row, place) => ({ csort: String((place + 1) * 10).padStart(3, '0'), ...row }));

/** Codes of one kind, sorted as they are written. */
export const createCodes = (ctype: string, columns: (keyof Code)[], lines: string[][]): OfficeRow[] =>
  inOrder(createRows<Code>(columns, lines)).map((row) => ({ ctype, ...row }));

/** Codes that are no more than a key and a name, written "KEY=Name"; a name alone is its own key. */
export const createNamedCodes = (ctype: string, list: string[]): OfficeRow[] =>
  createCodes(
    ctype,
    ['ccode', 'cdesc'],
    list.map((entry) => (entry.includes('=') ? entry.split('=') : [entry, entry])),
  );
