import type { Command } from '#core/view/controls/commands';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { ReferenceData } from '#database/rows';

export type LookupColumn<Row> = keyof Row & string;

/**
 * A lookup is a dialog in which the user chooses from a list. By default, the list has reference data, such as
 * vehicles.
 */
export interface LookupEntries<Row extends object = ReferenceData> {
  /**
   * The kind of reference data, such as "Vehicle", or several kinds with commas. If there are `rows`, a refresh
   * downloads this kind.
   */
  kind?: string;
  /** Lists these rows instead of reference data. */
  rows?: readonly Row[];
  /** A row at the top of the list, such as "All". */
  first?: Partial<Row>;
  title?: string;

  /**
   * The column that is shown before the main text. Without `short` and `line`, a row shows its code and description.
   */
  short?: LookupColumn<Row>;
  /** The column with the main text. */
  line?: LookupColumn<Row>;
  /** The column with the main text of rows whose `line` is empty. */
  altline?: LookupColumn<Row>;
  /** The column that is shown below the main text. */
  subline?: LookupColumn<Row>;
  /** More columns that the search looks through. */
  extrasearch?: readonly LookupColumn<Row>[];
  /** The column that is returned as `value`. */
  result?: LookupColumn<Row>;
  sort?: LookupColumn<Row>;
  /** Shows the alphabet beside the list, and sorts reference data by its description. */
  useAlpha?: boolean;
  /** Shows larger rows, with centred text. */
  action?: boolean;
  /** If it is false, texts are shown as the office has written them. */
  translate?: boolean;
  /** Returns the value in the company's own words. */
  getText?: boolean;
  /** Returns the rows as they were listed. By default, reference data is read again, with all columns. */
  isAlternate?: boolean;
  /**
   * The text in the field for a location. The list only shows matching locations, and a refresh downloads them from the
   * server.
   */
  location?: string;

  /** Draws the rows, instead of the columns above. Rows that are counted have a stepper in its `actions`. */
  template?: RowTemplate<Row>;
  /** Shows the rows side by side, as boxes. */
  boxes?: boolean | 'large';
  /** If several rows can be chosen, the button says "Save" instead of "Add". */
  saveButton?: boolean;
  /** More buttons, before "Cancel". */
  commands?: readonly Command[];
}

export interface PickedRow<Row = ReferenceData> {
  value: string;
  row: Row;
}

/** In the order in which the user has ticked them. */
export interface PickedRows<Row = ReferenceData> {
  values: string[];
  rows: Row[];
}

/** The short code of a row that is drawn as a line between other rows. */
export const SEPARATOR = '---';

export const columnText = (row: object, column?: string): string =>
  column ? String((row as Record<string, unknown>)[column] ?? '') : '';

export const isSeparator = (row: object): boolean => columnText(row, 'cshort') === SEPARATOR;

/** Such a row is at the top of the list, in bold. */
export const isHighlighted = (row: object): boolean => columnText(row, 'highlightRow') === 'true';

type AnyRow = Record<string, unknown>;
export type AnyLookupOptions = LookupEntries<AnyRow>;

export const visibleColumns = ({ short, line, altline, subline }: AnyLookupOptions) =>
  short || line ? { short, line, altline, subline } : { short: 'ccode', line: 'cdesc', altline, subline };

export const searchColumns = (options: AnyLookupOptions): string[] =>
  [...Object.values(visibleColumns(options)), ...(options.extrasearch ?? [])].filter((column) => column !== undefined);

/** Works of art and containers are both stored as "Object". Only containers have a "P" in their number: "30001P". */
export const storedKind = (kind = ''): string => (kind === 'Container' ? 'Object' : kind);
export const isContainer = (row: object): boolean => columnText(row, 'cnumber').includes('P');
