import type { Code } from '#database/rows';

/** One row as the office keeps it and sends it: local column names, all values text. */
export type Cells = Record<string, string>;

/** A small table written out: its columns once, then one line for each row. Empty cells are left out. */
export const table = <Row>(columns: (keyof Row & string)[], lines: string[][]): Cells[] =>
  lines.map((line) =>
    Object.fromEntries(columns.flatMap((column, place) => (line[place] ? [[column, line[place]]] : []))),
  );

const inOrder = (rows: Cells[]): Cells[] =>
  rows.map((row, place) => ({ csort: String((place + 1) * 10).padStart(3, '0'), ...row }));

/** Codes of one kind, sorted as they are written. */
export const codes = (ctype: string, columns: (keyof Code)[], lines: string[][]): Cells[] =>
  inOrder(table<Code>(columns, lines)).map((row) => ({ ctype, ...row }));

/** Codes that are no more than a key and a name, written "KEY=Name"; a name alone is its own key. */
export const names = (ctype: string, list: string[]): Cells[] =>
  codes(
    ctype,
    ['ccode', 'cdesc'],
    list.map((entry) => (entry.includes('=') ? entry.split('=') : [entry, entry])),
  );
