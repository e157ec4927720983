import type { TemplateResult } from 'lit';
import type { Command } from '#core/view/controls/commands';
import type { ChangeSet, TableName, Tables } from '#database/database';
import type { ActiveCheck } from '#records/items/checks/checkOff';
import type { ColumnOf, Fields, Form, RowValues } from './field';

/** A form may add columns of its own, which aren't stored. */
type TableOf<R> = { [T in TableName]: keyof Tables[T] extends keyof R ? T : never }[TableName];

/** `saveOverride` returns this value to keep the form open, after it has told the user the reason. */
export const DO_NOT_CLOSE = 'Do Not Close';

/** The function that does what the user has confirmed, or undefined if they haven't. */
export type ConfirmedAction = (() => unknown) | undefined;

export interface FormOutcome<R = RowValues> {
  /** "done" means that the user has closed the form with a button such as "Missing". */
  status: 'saved' | 'deleted' | 'done';
  /** The saved row, as it is in the database now. This includes what others have changed while the form was open. */
  row: Partial<R>;
  changedColumns: ColumnOf<R>[];
}

export interface FormButtons<R> {
  /** Shown unless it is false. */
  save?: boolean;
  /** The "Save" button is called "Run". */
  run?: boolean;
  /** Shows "Delete". The text names the row in the question whether to delete it. */
  del?: string;
  /** Buttons that report or clear a problem of an item, in the check that `checkListCurrent` returns. */
  missing?: boolean;
  notdelivered?: boolean;
  notcollected?: boolean;
  checkListCurrent?(): ActiveCheck;
  /** Shows "Photo", which saves the row, closes the form, and then calls this function. */
  camera?(row: Partial<R>): unknown;
  /** A switch with which the user decides whether this form opens by itself. */
  autoshow?: Command;
}

/** Create a new description each time a form opens. */
export interface DynamicModalDescription<R = RowValues> {
  title: string;
  /** The table of the row. Without it, and without `saveOverride`, the row is only returned, and not stored. */
  table?: NoInfer<TableOf<R>>;
  /** The row to edit, which is never changed itself. Only its keys and the columns of the fields are saved. */
  item: Partial<R>;
  values: NoInfer<Fields<R>>;
  /**
   * Identifies the draft, in case the app is closed before the user saves. A new row only has a draft with this key,
   * which must name everything that the form is about, such as the job. A stored row only needs the key if the form is
   * about more than this row.
   */
  draftKey?: string;
  buttons?: NoInfer<FormButtons<R>>;
  /** The content of the field with the type "photos". It is drawn again when a signal changes that it reads. */
  photos?(): TemplateResult;
  /** Runs before the form is shown. What it sets counts as changed by the user. */
  onOpen?(form: NoInfer<Form<R>>): unknown;
  /** The field that receives a scanned barcode if no other field has the focus. */
  scanColumn?: ColumnOf<R>;
  /** Completes the row before it is saved, once all fields are valid. */
  preSave?(
    row: NoInfer<Partial<R>>,
    item: NoInfer<Partial<R>>,
    changedColumns: NoInfer<ColumnOf<R>[]>,
  ): NoInfer<Partial<R> | Promise<Partial<R>>>;
  /** Returns the rows that have to change together with this one. Either all of them are stored, or none. */
  getDependentRows?(savedRow: NoInfer<Partial<R>>, changedColumns: NoInfer<ColumnOf<R>[]>): Promise<ChangeSet>;
  /**
   * Saves the row instead of the editor. It may return the row's ID, or a list with the ID as `save` returns it. If it
   * returns `DO_NOT_CLOSE`, the form stays open. If it throws, the form also stays open, and the user is told.
   */
  saveOverride?(row: NoInfer<Partial<R>>, item: NoInfer<Partial<R>>, changedColumns: NoInfer<ColumnOf<R>[]>): unknown;
  /** Shows "Delete", and asks the user for confirmation instead of the editor. */
  deleteOverride?(): Promise<ConfirmedAction>;
  /** Shows "Void", and asks the user for confirmation. */
  voidOverride?(): Promise<ConfirmedAction>;
}
