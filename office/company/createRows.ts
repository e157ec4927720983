import type { ReferenceData } from '#database/rows';

/** The columns have the app's names, and all values are texts. */
export type OfficeRow = Record<string, string>;

/** Leaves out empty values. */
export const createRows = <Row>(columns: (keyof Row & string)[], lines: string[][]): OfficeRow[] =>
  lines.map((values) =>
    Object.fromEntries(columns.flatMap((column, index) => (values[index] ? [[column, values[index]]] : []))),
  );

/** Lists show the codes in the order in which they are written here. */
const addSortKeys = (codes: OfficeRow[]): OfficeRow[] =>
  codes.map((row, index) => ({ csort: String((index + 1) * 10).padStart(3, '0'), ...row }));

export const createCodes = (ctype: string, columns: (keyof ReferenceData)[], lines: string[][]): OfficeRow[] =>
  addSortKeys(createRows<ReferenceData>(columns, lines)).map((row) => ({ ctype, ...row }));

/** "DE=Germany" is a code with its description. Without "=", the text is both. */
export const createNamedCodes = (ctype: string, texts: string[]): OfficeRow[] =>
  createCodes(
    ctype,
    ['ccode', 'cdesc'],
    texts.map((text) => (text.includes('=') ? text.split('=') : [text, text])),
  );
