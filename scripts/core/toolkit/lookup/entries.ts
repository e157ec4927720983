import type { Command } from '#core/view/controls/commands';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { Code } from '#database/rows';

export type ColumnOf<Row> = keyof Row & string;

/** What a lookup lists, how it shows it, and what it answers. */
export interface LookupEntries<Row extends object = Code> {
  /** The kind of code, or several with commas. Beside own rows, it is what the refresh button fetches. */
  kind?: string;
  /** Own rows in place of the kind's codes. */
  rows?: readonly Row[];
  /** Stands before all others, such as "All". */
  first?: Partial<Row>;
  title?: string;

  /** Shown before the main text. Without `short` and `line`, a row shows its code and description. */
  short?: ColumnOf<Row>;
  line?: ColumnOf<Row>;
  /** The main text of a row whose `line` is empty. */
  altline?: ColumnOf<Row>;
  subline?: ColumnOf<Row>;
  /** Searched besides what is shown. */
  extrasearch?: readonly ColumnOf<Row>[];
  /** The column of the answer's `value`. */
  result?: ColumnOf<Row>;
  sort?: ColumnOf<Row>;
  /** An alphabet to jump by; codes then come sorted. */
  useAlpha?: boolean;
  /** Larger choices, in the middle. */
  action?: boolean;
  /** False shows the texts as the office wrote them. */
  translate?: boolean;
  /** The answer comes in the company's own words. */
  getText?: boolean;
  /** The rows are answered as they were listed, not read again from the codes. */
  isAlternate?: boolean;
  /** What stands in the field of a location: the list opens filtered on it, and a refresh asks the office for it. */
  location?: string;

  /** Draws the rows in place of the columns above; counters are its `actions`. */
  template?: RowTemplate<Row>;
  /** Rows side by side, as boxes. */
  boxes?: boolean | 'large';
  /** Several choices are confirmed by "Save" in place of "Add". */
  saveButton?: boolean;
  /** More buttons, before "Cancel". */
  commands?: readonly Command[];
}

export interface PickedRow<Row = Code> {
  value: string;
  row: Row;
}

/** In the order in which they were ticked. */
export interface PickedRows<Row = Code> {
  values: string[];
  rows: Row[];
}

export const SEPARATOR = '---';

/** Any column of any row, as text. */
export const columnText = (row: object, column?: string): string =>
  column ? String((row as Record<string, unknown>)[column] ?? '') : '';

export const isSeparator = (row: object): boolean => columnText(row, 'cshort') === SEPARATOR;

export const isHighlighted = (row: object): boolean => columnText(row, 'highlightRow') === 'true';

/** Inside the lookup, a row is anything with columns. */
type AnyRow = Record<string, unknown>;
export type AnyLookupEntries = LookupEntries<AnyRow>;

export const visibleColumns = ({ short, line, altline, subline }: AnyLookupEntries) =>
  short || line ? { short, line, altline, subline } : { short: 'ccode', line: 'cdesc', altline, subline };

export const searchColumns = (entries: AnyLookupEntries): string[] =>
  [...Object.values(visibleColumns(entries)), ...(entries.extrasearch ?? [])].filter((column) => column !== undefined);

/** Containers are objects with a "P" in their number. */
export const storedKind = (kind = ''): string => (kind === 'Container' ? 'Object' : kind);
export const isContainer = (row: object): boolean => columnText(row, 'cnumber').includes('P');
