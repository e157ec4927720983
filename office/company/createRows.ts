import type { ReferenceData } from '#database/rows';

/** A row as the office stores and sends it. The columns have the app's names, and all values are texts. */
export type OfficeRow = Record<string, string>;

/** Creates rows from a list of their columns and a list of values for each row. Empty values are left out. */
export const createRows = <Row>(columns: (keyof Row & string)[], lines: string[][]): OfficeRow[] =>
  lines.map((values) =>
    Object.fromEntries(columns.flatMap((column, index) => (values[index] ? [[column, values[index]]] : []))),
  );

/** Gives the codes a sort key (`csort`), so that lists show them in the order in which they are written here. */
const addSortKeys = (codes: OfficeRow[]): OfficeRow[] =>
  codes.map((row, index) => ({ csort: String((index + 1) * 10).padStart(3, '0'), ...row }));

/** Creates the codes of one type, such as all rooms ("Room") of the pick list for rooms. */
export const createCodes = (ctype: string, columns: (keyof ReferenceData)[], lines: string[][]): OfficeRow[] =>
  addSortKeys(createRows<ReferenceData>(columns, lines)).map((row) => ({ ctype, ...row }));

/** Creates codes from texts such as "DE=Germany". Without "=", the text is both the code and its description. */
export const createNamedCodes = (ctype: string, texts: string[]): OfficeRow[] =>
  createCodes(
    ctype,
    ['ccode', 'cdesc'],
    texts.map((text) => (text.includes('=') ? text.split('=') : [text, text])),
  );
