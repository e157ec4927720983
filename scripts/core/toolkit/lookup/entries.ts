import type { Command } from '#core/view/controls/commands';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { ReferenceData } from '#database/rows';

export type LookupColumn<Row> = keyof Row & string;

/**
 * The options of a lookup, a dialog in which the user chooses from a list: which rows the list has, how they look, and
 * what is returned. By default, the rows are reference data (`Code`), such as the vehicles of the company.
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
  /** More columns that the search looks through, although they aren't shown. */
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

/** The chosen rows and their values, in the order in which the user has ticked them. */
export interface PickedRows<Row = ReferenceData> {
  values: string[];
  rows: Row[];
}

/** The short code of a row that is drawn as a line between other rows. */
export const SEPARATOR = '---';

/** Returns the text in a column of any row. */
export const columnText = (row: object, column?: string): string =>
  column ? String((row as Record<string, unknown>)[column] ?? '') : '';

/** Whether a row is only a line between other rows, which can't be chosen. */
export const isSeparator = (row: object): boolean => columnText(row, 'cshort') === SEPARATOR;

/** Whether a row was put at the top of the list, with bold text. */
export const isHighlighted = (row: object): boolean => columnText(row, 'highlightRow') === 'true';

/** A row of any table. The modules of the lookup don't know which one it is. */
type AnyRow = Record<string, unknown>;
export type AnyLookupOptions = LookupEntries<AnyRow>;

/**
 * Returns the columns that the rows of a lookup show: a short text such as the code (`short`), then the main text
 * (`line`, or `altline` if that is empty), and a text below (`subline`). The default is the code and the description.
 */
export const visibleColumns = ({ short, line, altline, subline }: AnyLookupOptions) =>
  short || line ? { short, line, altline, subline } : { short: 'ccode', line: 'cdesc', altline, subline };

/** Returns the columns that the search box of a lookup looks through: the visible ones and those in `extrasearch`. */
export const searchColumns = (options: AnyLookupOptions): string[] =>
  [...Object.values(visibleColumns(options)), ...(options.extrasearch ?? [])].filter((column) => column !== undefined);

/**
 * Returns the kind under which reference data is stored. Works of art and their containers are both stored as "Object".
 * Only the number of a container has a "P", such as "30001P".
 */
export const storedKind = (kind = ''): string => (kind === 'Container' ? 'Object' : kind);
/** Whether an object is a container, such as a crate, and not a work of art. */
export const isContainer = (row: object): boolean => columnText(row, 'cnumber').includes('P');
