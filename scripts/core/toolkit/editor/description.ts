import type { TemplateResult } from 'lit';
import type { Command } from '#core/view/controls/commands';
import type { ChangeSet, TableName, Tables } from '#database/database';
import type { ActiveCheck } from '#records/items/checks/checkOff';
import type { ColumnOf, Fields, Form, RowValues } from './field';

/** The tables whose rows are of this type; a form may add columns of its own, which are not stored. */
type TableOf<R> = { [T in TableName]: keyof Tables[T] extends keyof R ? T : never }[TableName];

/** What `saveOverride` answers to keep the form open, once it has told the user why. */
export const DO_NOT_CLOSE = 'Do Not Close';

/** What the user has agreed to, still to be done. */
export type ConfirmedAction = (() => unknown) | undefined;

export interface FormOutcome<R = RowValues> {
  /** "done" is the end by any other button but Cancel. */
  status: 'saved' | 'deleted' | 'done';
  /** What was saved; of a stored record all that it now says, also what others have changed while the form was open. */
  row: Partial<R>;
  /** The fields that were saved with another value than they opened with. */
  changedColumns: ColumnOf<R>[];
}

export interface FormButtons<R> {
  /** Shown unless it is false. */
  save?: boolean;
  /** Save is called "Run". */
  run?: boolean;
  /** "Delete" asks about the record by this name. */
  del?: string;
  /** The marks of an inventory line, set in the check that `checkListCurrent` answers. */
  missing?: boolean;
  notdelivered?: boolean;
  notcollected?: boolean;
  checkListCurrent?(): ActiveCheck;
  /** "Photo" saves and closes, then runs this with the saved row. */
  camera?(row: Partial<R>): unknown;
  /** The switch that lets the form open by itself. */
  autoshow?: Command;
}

/** One opening of one form. */
export interface DynamicModalDescription<R = RowValues> {
  title: string;
  /** Where Save and Delete write. Without it, and without `saveOverride`, the row is only answered. */
  table?: NoInfer<TableOf<R>>;
  /** The record to show. It is never changed; of its columns only its keys and those with a field are saved. */
  item: Partial<R>;
  values: NoInfer<Fields<R>>;
  /**
   * What is entered outlives the app under the record's name; this says the rest where that isn't all it is about. A new
   * record has no name: this has to say it all, also the job, or nothing is kept.
   */
  draftKey?: string;
  buttons?: NoInfer<FormButtons<R>>;
  /** What the field of type "photos" shows; it follows the signals that it reads. */
  photos?(): TemplateResult;
  /** Runs before the form shows. What it sets counts as changed. */
  onOpen?(form: NoInfer<Form<R>>): unknown;
  /** The field that takes what is scanned while none has the focus. */
  scanColumn?: ColumnOf<R>;
  /** Completes the row once it is found valid. */
  preSave?(
    row: NoInfer<Partial<R>>,
    item: NoInfer<Partial<R>>,
    changed: NoInfer<ColumnOf<R>[]>,
  ): NoInfer<Partial<R> | Promise<Partial<R>>>;
  /** What changes elsewhere with the record, as this will stand: it is stored with it, or nothing is. */
  getDependentRows?(saved: NoInfer<Partial<R>>, changed: NoInfer<ColumnOf<R>[]>): Promise<ChangeSet>;
  /**
   * Saves in place of the editor. It may answer the row id (or the list that a `save` answers), or `DO_NOT_CLOSE`.
   * When it rejects, the form stays open and says so.
   */
  saveOverride?(row: NoInfer<Partial<R>>, item: NoInfer<Partial<R>>, changed: NoInfer<ColumnOf<R>[]>): unknown;
  /** Offers "Delete", and asks in place of the editor. */
  deleteOverride?(): Promise<ConfirmedAction>;
  /** Offers "Void", and asks. */
  voidOverride?(): Promise<ConfirmedAction>;
}
