import { signal } from '@preact/signals-core';
import { isSettingOn } from '#session/codes';
import { varcheck } from '#values/varcheck';
import type { DynamicModalField, Fields, Form, RowValues } from './field';
import { findInputError } from './inputErrors';
import { initialTextOf, normalizeText, textOf } from './values';

/** A field of an open form, with its current text and error. A field for a range has two entries: "From" and "To". */
export class FormEntry {
  readonly field: DynamicModalField;
  readonly column: string;
  readonly rangeEnd: '' | 'From' | 'To';
  readonly initialText: string;
  readonly #currentText;
  /** Whether the text has been set since the form was opened. */
  isSet = false;
  /** Says why the text can't be the value of the field, such as letters in a number. */
  inputError = '';
  /** The error that is shown below the field. */
  readonly errorMessage = signal('');
  /** Whether the user has enabled a disabled field. */
  readonly isUnlocked = signal(false);

  constructor(field: DynamicModalField, initialText: string, rangeEnd: FormEntry['rangeEnd'] = '') {
    this.field = field;
    this.column = field.value ?? '';
    this.rangeEnd = rangeEnd;
    this.initialText = initialText;
    this.#currentText = signal(initialText);
  }

  get text(): string {
    return this.#currentText.value;
  }

  get isChanged(): boolean {
    return this.text !== this.initialText;
  }

  /** Sets a text that comes from the app, such as a calculated number. */
  setText(text: string): void {
    this.isSet = true;
    this.#currentText.value = normalizeText(this.field, text);
    this.inputError = this.errorMessage.value = '';
  }

  /**
   * Sets a text that comes from the user. If the text isn't valid, such as letters in a number, it stays in the
   * field with an error, so that they can correct it.
   */
  setEnteredText(text: string): void {
    this.setText(text);
    this.inputError = this.errorMessage.value = findInputError(this.field, this.text);
  }
}

export interface EnteredText {
  entry: FormEntry;
  text: string;
}

/** The field for internal notes is only part of a form if a setting allows it. */
const isFieldRemoved = ({ text }: DynamicModalField): boolean =>
  text === 'Internal Notes' && !isSettingOn('JobNotesShowInternal');

/** The state of a form while it is open: the texts in its fields, their errors, and what the draft contains. */
export class OpenForm implements Form {
  readonly item: RowValues;
  readonly entries: readonly FormEntry[];
  /**
   * The texts that the user has entered, in their order, for the draft of the form. If they type into one field for a
   * while, only the last text is kept.
   */
  readonly enteredTexts = signal<readonly EnteredText[]>([]);
  /**
   * Whether this is a search form. The keyboard doesn't correct words there, because they have to match stored texts.
   */
  isSearch = false;
  readonly #pendingWork = new Set<Promise<unknown>>();

  constructor(fields: Fields<RowValues>, item: RowValues, getInitialText = initialTextOf) {
    this.item = { ...item };
    this.entries = fields.flatMap((field) => {
      if (!field || isFieldRemoved(field)) return [];
      if (field.range) return [new FormEntry(field, '', 'From'), new FormEntry(field, '', 'To')];
      return new FormEntry(field, getInitialText(field, this.item));
    });
  }

  #findEntry = (column: string): FormEntry | undefined => this.entries.find((entry) => entry.column === column);

  get = (column: string): string => this.#findEntry(column)?.text ?? '';

  number = (column: string): number => varcheck.getValidParseFloatValue(this.get(column).replace(',', '.'));

  set = (column: string, value: string | number): void => this.#findEntry(column)?.setText(textOf(value));

  change = async (column: string, value: string | number): Promise<void> => {
    const entry = this.#findEntry(column);
    if (entry) await this.#applyInput(entry, textOf(value));
  };

  columnByRole = (name: string): string | undefined =>
    this.entries.find(({ field }) => varcheck.match(field.nameOverride, name))?.column;

  /** Adds a text to the draft of the form, without changing the field. Also runs while the user is still typing. */
  storeDraftText(entry: FormEntry, text: string): void {
    const enteredTexts = this.enteredTexts.peek();
    const isSameField = enteredTexts.at(-1)?.entry === entry;
    const earlierTexts = isSameField ? enteredTexts.slice(0, -1) : enteredTexts;
    this.enteredTexts.value = [...earlierTexts, { entry, text }];
  }

  storeDraft = (column: string, text: string): void => {
    const entry = this.#findEntry(column);
    if (entry) this.storeDraftText(entry, text);
  };

  /** Handles a text that the user has typed: adds it to the draft, sets the field, and runs its `onChange`. */
  enter(entry: FormEntry, text: string): Promise<void> {
    this.storeDraftText(entry, text);
    return this.#applyInput(entry, text);
  }

  /**
   * Handles a text that the user has chosen from a list. It isn't part of the draft, because the choice may have
   * set other fields, too, and the text alone wouldn't be enough to do this again.
   */
  choose(entry: FormEntry, text: string): Promise<void> {
    this.enteredTexts.value = this.enteredTexts.peek().filter((enteredText) => enteredText.entry !== entry);
    return this.#applyInput(entry, text);
  }

  /** Sets the text of a field, and runs its `onChange` unless the text isn't valid. */
  async #applyInput(entry: FormEntry, text: string): Promise<void> {
    entry.setEnteredText(text);
    if (entry.inputError) return;
    await this.trackWork(Promise.resolve(entry.field.onChange?.(this, entry.column)));
  }

  /** Makes saving wait for this work. */
  trackWork(work: Promise<unknown>): Promise<unknown> {
    this.#pendingWork.add(work);
    return work.finally(() => this.#pendingWork.delete(work));
  }

  /** Waits until everything that the user has entered or chosen has had its effect on the form. */
  async waitForWork(): Promise<void> {
    while (this.#pendingWork.size) await Promise.allSettled(this.#pendingWork);
  }
}
