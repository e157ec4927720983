import { signal } from '@preact/signals-core';
import { isSettingOn } from '#session/codes';
import { varcheck } from '#values/varcheck';
import type { DynamicModalField, Fields, Form, RowValues } from './field';
import { findInputError, isPlainNumber } from './inputErrors';
import { initialTextOf, normalizeText, textOf } from './values';

/** Leading zeros stay, because "007" may be a label. */
const removeFinalZeros = (number: string): string => number.replace(/(?:\.0+|(\.\d*[1-9])0+)$/, '$1');

/** A field for a range has two entries: "From" and "To". */
export class FormEntry {
  readonly field: DynamicModalField;
  readonly column: string;
  readonly rangeEnd: '' | 'From' | 'To';
  readonly initialText: string;
  readonly #currentText;
  /** Whether the text has been set since the form was opened. */
  isSet = false;
  /** Why the text can't be a value of the field, such as letters in a number. */
  inputError = '';
  /** The `inputError` or, after an attempt to save, a violated rule such as "required". */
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

  /** If the server has written 2 as "2.00", and the user types "2", nothing has changed. */
  get isChanged(): boolean {
    const normalize = isPlainNumber(this.field) ? removeFinalZeros : textOf;
    return normalize(this.text) !== normalize(this.initialText);
  }

  /** A text that comes from the app, such as a calculated number, isn't checked. */
  setText(text: string): void {
    this.isSet = true;
    this.#currentText.value = normalizeText(this.field, text);
    this.inputError = this.errorMessage.value = '';
  }

  /** An invalid text stays in the field with an error, so that the user can correct it. */
  setEnteredText(text: string): void {
    this.setText(text);
    this.inputError = this.errorMessage.value = findInputError(this.field, this.text);
  }
}

export interface EnteredText {
  entry: FormEntry;
  text: string;
}

const isFieldRemoved = ({ text }: DynamicModalField): boolean =>
  text === 'Internal Notes' && !isSettingOn('JobNotesShowInternal');

export class OpenForm implements Form {
  readonly item: RowValues;
  readonly entries: readonly FormEntry[];
  /** In the order of entry, for the draft. Of several texts in a row for one field, only the last is kept. */
  readonly enteredTexts = signal<readonly EnteredText[]>([]);
  /** The keyboard doesn't correct words in a search form, because they have to match stored texts. */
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

  /** Doesn't change the field, because the user may still be typing. */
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

  enter(entry: FormEntry, text: string): Promise<void> {
    this.storeDraftText(entry, text);
    return this.#applyInput(entry, text);
  }

  /**
   * A choice isn't part of the draft, because it may have set other fields, too. Its text alone couldn't do this again.
   */
  choose(entry: FormEntry, text: string): Promise<void> {
    this.enteredTexts.value = this.enteredTexts.peek().filter((enteredText) => enteredText.entry !== entry);
    return this.#applyInput(entry, text);
  }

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

  async waitForWork(): Promise<void> {
    while (this.#pendingWork.size) await Promise.allSettled(this.#pendingWork);
  }
}
