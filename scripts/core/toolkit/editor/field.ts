import type { TemplateResult } from 'lit';
import type { Code } from '#database/rows';
import type { LookupEntries, PickedRow, PickedRows } from '../lookup/entries';
import type { Validation } from './rules';

export type ColumnOf<R> = keyof R & string;

/** A row of any table, as the editor itself sees it. */
export type RowValues = Record<string, unknown>;

/**
 * The open form, for fields that follow one another. Values are those that the user sees (his units, hours as H.MM,
 * dates as "YYYY-MM-DD"), but numbers always have a point.
 */
export interface Form<R = RowValues> {
  /** The record as it was opened. */
  readonly item: Readonly<Partial<R>>;
  /** Empty where the form has no such field. */
  get(column: ColumnOf<R>): string;
  /** 0 for what is no number. */
  number(column: ColumnOf<R>): number;
  /** Writes a field, without running its `onChange`. Where the form has no such field, nothing happens. */
  set(column: ColumnOf<R>, value: string | number): void;
  /** Writes a field as if the user had: its `onChange` runs. */
  change(column: ColumnOf<R>, value: string | number): Promise<void>;
  /** Notes what is being written for a field in a window of its own, in case the app ends before that closes. */
  keep(column: ColumnOf<R>, text: string): void;
  /** The column of the field with this `nameOverride`, in any case: the office's layouts give roles by name. */
  columnByRole(name: string): ColumnOf<R> | undefined;
}

/** The first choice, and all of them. */
export type LookupChoice<Row> = PickedRow<Row> & PickedRows<Row>;

export interface FieldLookup<R = RowValues, Row extends object = Code>
  extends Omit<LookupEntries<Row>, 'kind' | 'rows'> {
  /** The kind of code, or several with commas. */
  filter?: string;
  /** Own rows in place of the kind's codes, fetched at each tap. For rows that are no codes, see `lookupOver`. */
  rows?(): readonly Partial<Row>[] | Promise<readonly Partial<Row>[]>;
  /** The column of the chosen row that goes into the field. */
  column: ColumnOf<Row>;
  /** Several rows are chosen at once, and added to what the field holds. */
  multiple?: boolean;
  append?: boolean;
  /** What stands between the texts; ", " when left out. */
  appendType?: string;
  /** Runs before the lookup opens. */
  preFunc?(form: Form<R>, column: ColumnOf<R>): unknown;
  /** Takes the choice in place of the field. A text that it answers goes into the field. */
  func?(chosen: LookupChoice<Row>, form: Form<R>, column: ColumnOf<R>): unknown;
}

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

export interface DynamicModalField<R = RowValues> {
  /** The label; it names the field in messages and in the log of changes too. */
  text?: string;
  /** The column. A field without one is shown and not saved. */
  value?: ColumnOf<R>;
  type?: (typeof fieldTypes)[number];
  /** The placeholder. */
  desc?: string;
  /** A heading. A field without one stays under the heading before it. */
  group?: string;
  /** "hideable detailsHide" shows once its group is unfolded, "hideable" until then, "detailsHide" never. All are saved. */
  groupClass?: '' | 'hideable' | 'detailsHide' | 'hideable detailsHide';
  /** Saved, never shown. A function is followed while the form is open. */
  hidden?: boolean | (() => boolean);
  /** Takes no typing. A tap still opens its lookup, and its minus and plus work unless it has `disablebutton`. */
  disabled?: boolean;
  disablebutton?: boolean;
  /** A button lets the user type into it although it is disabled. */
  enableable?: boolean;
  /** Of minus and plus; its decimals are those shown. "1" leaves the value as it is typed. */
  step?: string;
  allowNegative?: boolean;
  /** Shown in the user's unit, in minutes or as H.MM; stored in the company's unit or in decimal hours. */
  convert?: 'volume' | 'measure' | 'minutes' | 'hours' | 'weight';
  /** The unit of the stored length, whatever the company's. */
  forceConvert?: string;
  /** Handed on in the user's unit: `preSave` converts it. */
  stopOutConvert?: boolean;
  /** A note that the office may have formatted: it is edited as a text. */
  formatted?: boolean;
  /** Shown in the company's own words. */
  getText?: boolean;
  /** From and To, in a search form. */
  range?: boolean;
  /** A button fills it from a scan. */
  barcode?: boolean;
  /** Its role, for `form.named`. */
  nameOverride?: string;
  /** For its screen to find it in a layout of the office. */
  id?: string;
  /** Of its button. */
  icon?: string;
  noLabel?: boolean;
  /** Of an area, such as "4em". */
  height?: string;
  lookup?: FieldLookup<R>;
  validate?: Validation<R>;
  /** The user has changed it, by whatever means. Save waits for what this answers. */
  onChange?(form: Form<R>, column: ColumnOf<R>): unknown;
  /** Runs in place of its lookup, or of its plus. A text that it answers goes into the field. */
  click?(form: Form<R>, column: ColumnOf<R>): unknown;
  /** Markup of the screen's own in place of an input; it follows the signals that it reads. */
  content?(form: Form<R>): TemplateResult;
}

/** What is false is left out: `isActual && { text: 'Barcode', … }`. */
export type Fields<R> = readonly (DynamicModalField<R> | false | '' | undefined)[];

export const isAmount = ({ type }: DynamicModalField): boolean =>
  type === 'number' || type === 'decimal' || type === 'currency' || type === 'hour';

export const isTimeOfDay = ({ type }: DynamicModalField): boolean =>
  type === 'time' || type === 'timeText' || type === 'minute';

/** A duration, typed as H.MM. */
export const isDuration = ({ type, convert }: DynamicModalField): boolean => type === 'hour' || convert === 'hours';

/** Whether it is shown with the user's decimal separator. */
export const isNumeric = (field: DynamicModalField): boolean =>
  isAmount(field) || (!isTimeOfDay(field) && field.type !== 'date' && !!(field.convert || field.step));

/** What stands as a barcode on a thing, its case or its papers. */
const labelled = /(barcode|clientref|ciso|serial|vin|pallet|seal\d)$/;

/** Whether a scan is meant for it while it has the focus. */
export const isBarcodeField = ({ barcode, value = '', lookup }: DynamicModalField): boolean =>
  !!barcode || labelled.test(value) || lookup?.filter === 'Container';
