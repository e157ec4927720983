import type { TemplateResult } from 'lit';
import type { ReferenceData } from '#database/rows';
import type { LookupEntries, PickedRow, PickedRows } from '../lookup/entries';
import type { Validation } from './rules';

export type ColumnOf<R> = keyof R & string;

/** A row of any table. */
export type RowValues = Record<string, unknown>;

/** Volumes and lengths are in the user's unit, hours are H.MM, dates "YYYY-MM-DD". Numbers have a decimal point. */
export interface Form<R = RowValues> {
  /** The row with which the form was opened. */
  readonly item: Readonly<Partial<R>>;
  /** Returns an empty text if the form has no such field. */
  get(column: ColumnOf<R>): string;
  /** Returns 0 if the field doesn't contain a number. */
  number(column: ColumnOf<R>): number;
  /** Doesn't run the `onChange` of the field. Does nothing if the form has no such field. */
  set(column: ColumnOf<R>, value: string | number): void;
  /** Sets a field as if the user had typed the value, so its `onChange` runs. */
  change(column: ColumnOf<R>, value: string | number): Promise<void>;
  /** Stores a draft of a text that the user writes in a separate dialog, in case the app is closed. */
  storeDraft(column: ColumnOf<R>, text: string): void;
  /** Finds the field with this `nameOverride`, in any case. The office's layouts name fields like this. */
  columnByRole(name: string): ColumnOf<R> | undefined;
}

/** `value` and `row` are the first of the chosen rows. */
export type LookupChoice<Row> = PickedRow<Row> & PickedRows<Row>;

export interface FieldLookup<R = RowValues, Row extends object = ReferenceData>
  extends Omit<LookupEntries<Row>, 'kind' | 'rows'> {
  /** The kind of code, such as "Room", or several kinds with commas. */
  filter?: string;
  /** Lists these rows instead of codes. Runs each time the list opens. For other tables, use `createRowLookup`. */
  rows?(): readonly Partial<Row>[] | Promise<readonly Partial<Row>[]>;
  /** The column of the chosen row whose text is put into the field. */
  column: ColumnOf<Row>;
  /** The user can choose several rows, whose texts are added to the text in the field. */
  multiple?: boolean;
  /** The chosen text is added to the text in the field. */
  append?: boolean;
  /** The separator between added texts. The default is ", ". */
  appendType?: string;
  /** Runs before the list opens. */
  preFunc?(form: Form<R>, column: ColumnOf<R>): unknown;
  /** Handles the choice. The field is only changed if this returns a text. */
  func?(chosen: LookupChoice<Row>, form: Form<R>, column: ColumnOf<R>): unknown;
}

/**
 * "hour" is a duration. Three types are times of day: "time" may open the device's own picker, "timeText" never does,
 * and "minute" goes up and down by its `step`, not by the interval of the timesheets.
 */
export const fieldTypes = [
  'text',
  'area',
  'email',
  'tel',
  'number',
  'decimal',
  'currency',
  'hour',
  'minute',
  'time',
  'timeText',
  'date',
  'lookup',
  'photos',
] as const;

/** Most of these names are also in the office's own layouts, so they can't be renamed. */
export interface DynamicModalField<R = RowValues> {
  /** The label. Error messages and the log of changes also use it. */
  text?: string;
  /** The column. A field without a column is shown, but not saved. */
  value?: ColumnOf<R>;
  type?: (typeof fieldTypes)[number];
  /** The placeholder. */
  desc?: string;
  /** The heading above the field. A field without a heading belongs to the last one before it. */
  group?: string;
  /**
   * When the user taps the heading of the group, "hideable detailsHide" fields appear, and "hideable" fields disappear.
   * "detailsHide" fields are never visible. All of them are saved.
   */
  groupClass?: '' | 'hideable' | 'detailsHide' | 'hideable detailsHide';
  /** The field is saved, but not shown. A function may read signals. */
  hidden?: boolean | (() => boolean);
  /** The user can't type into the field. `fieldView.ts` has a table of what they can still do. */
  disabled?: boolean;
  disablebutton?: boolean;
  /** Shows a button with which the user can enable a disabled field. */
  enableable?: boolean;
  /**
   * The step of the plus and minus buttons. For "hour" and "minute", "0.15" means 15 minutes. For a number, the step
   * also sets how many decimals it has, except for "1".
   */
  step?: string;
  allowNegative?: boolean;
  /** `values.ts` has a table of these. "weight" converts nothing. */
  convert?: 'volume' | 'measure' | 'minutes' | 'hours' | 'weight';
  /** The unit of the stored length, if it isn't the company's. */
  forceConvert?: string;
  /** Passes the value to `preSave` in the user's unit, because `preSave` converts it. */
  stopOutConvert?: boolean;
  /** For a note that the office may have formatted. The user edits it without the formatting. */
  isFormattedNote?: boolean;
  /** Shows the value in the company's own words. */
  getText?: boolean;
  /** Shows two fields in a search form: "From" and "To". */
  range?: boolean;
  /** Shows a button that scans a barcode into the field. */
  barcode?: boolean;
  /** Names the field for `form.columnByRole`. */
  nameOverride?: string;
  /** The ID by which the page finds the field in a layout of the office. */
  id?: string;
  /** The icon of the field's button. */
  icon?: string;
  noLabel?: boolean;
  /** The height of a text area, such as "4em". */
  height?: string;
  lookup?: FieldLookup<R>;
  validate?: Validation<R>;
  /** Runs when the user has entered or chosen a valid value. Saving waits until this function has finished. */
  onChange?(form: Form<R>, column: ColumnOf<R>): unknown;
  /** Runs instead of the field's lookup or plus button. If it returns a text, this is put into the field. */
  click?(form: Form<R>, column: ColumnOf<R>): unknown;
  /** Markup that is shown instead of an input. It is drawn again when a signal changes that it reads. */
  content?(form: Form<R>): TemplateResult;
}

/** Values such as false are ignored, so that a condition is short: `isActual && { text: 'Barcode' }`. */
export type Fields<R> = readonly (DynamicModalField<R> | false | '' | undefined)[];

export const isAmountOrDuration = ({ type }: DynamicModalField): boolean =>
  type === 'number' || type === 'decimal' || type === 'currency' || type === 'hour';

export const isTimeOfDay = ({ type }: DynamicModalField): boolean =>
  type === 'time' || type === 'timeText' || type === 'minute';

export const isDuration = ({ type, convert }: DynamicModalField): boolean => type === 'hour' || convert === 'hours';

export const isNumeric = (field: DynamicModalField): boolean =>
  isAmountOrDuration(field) || (!isTimeOfDay(field) && field.type !== 'date' && !!(field.convert || field.step));

/** The texts in these columns are also printed as a barcode. */
const BARCODE_COLUMN = /(barcode|clientref|ciso|serial|vin|pallet|seal\d)$/;

/** A barcode that is scanned while such a field has the focus is put into the field. */
export const isBarcodeField = ({ barcode, value: column = '', lookup }: DynamicModalField): boolean =>
  !!barcode || BARCODE_COLUMN.test(column) || lookup?.filter === 'Container';
