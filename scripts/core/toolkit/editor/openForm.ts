import { signal } from '@preact/signals-core';
import { isSettingOn } from '#session/codes';
import { varcheck } from '#values/varcheck';
import type { DynamicModalField, Fields, Form, RowValues } from './field';
import { findInputError } from './inputErrors';
import { initialTextOf, normalizeText, textOf } from './values';

/** One input of the open form. */
export class FormEntry {
  readonly field: DynamicModalField;
  readonly column: string;
  readonly end: '' | 'From' | 'To';
  readonly initialText: string;
  readonly #state;
  isSet = false;
  /** What the user has entered can't be meant: it is no time, no number, or below zero. */
  inputError = '';
  readonly errorMessage = signal('');
  readonly isUnlocked = signal(false);

  constructor(field: DynamicModalField, initialText: string, end: FormEntry['end'] = '') {
    this.field = field;
    this.column = field.value ?? '';
    this.end = end;
    this.initialText = initialText;
    this.#state = signal(initialText);
  }

  get text(): string {
    return this.#state.value;
  }

  get isChanged(): boolean {
    return this.text !== this.initialText;
  }

  write(text: string): void {
    this.isSet = true;
    this.#state.value = normalizeText(this.field, text);
    this.inputError = this.errorMessage.value = '';
  }

  /** As `write`, from the user's hand: what can't be read is marked and kept, so that he can put it right. */
  take(text: string): void {
    this.write(text);
    this.inputError = this.errorMessage.value = findInputError(this.field, this.text);
  }
}

/** An entry of the user's. */
export interface EnteredText {
  entry: FormEntry;
  text: string;
}

const isLeftOut = ({ text }: DynamicModalField): boolean =>
  text === 'Internal Notes' && !isSettingOn('JobNotesShowInternal');

/** All that one opening holds. */
export class OpenForm implements Form {
  readonly item: RowValues;
  readonly entries: readonly FormEntry[];
  /** What the user has entered, in his order; of what he typed into one field in a row, the last. */
  readonly enteredTexts = signal<readonly EnteredText[]>([]);
  /** It asks for what stands in records: no word in it is to be corrected. */
  isSearch = false;
  readonly #following = new Set<Promise<unknown>>();

  constructor(fields: Fields<RowValues>, item: RowValues, opening = initialTextOf) {
    this.item = { ...item };
    this.entries = fields.flatMap((field) => {
      if (!field || isLeftOut(field)) return [];
      if (field.range) return [new FormEntry(field, '', 'From'), new FormEntry(field, '', 'To')];
      return new FormEntry(field, opening(field, this.item));
    });
  }

  #entry = (column: string): FormEntry | undefined => this.entries.find((entry) => entry.column === column);

  get = (column: string): string => this.#entry(column)?.text ?? '';

  number = (column: string): number => varcheck.getValidParseFloatValue(this.get(column).replace(',', '.'));

  set = (column: string, value: string | number): void => this.#entry(column)?.write(textOf(value));

  change = async (column: string, value: string | number): Promise<void> => {
    const entry = this.#entry(column);
    if (entry) await this.#take(entry, textOf(value));
  };

  columnByRole = (name: string): string | undefined =>
    this.entries.find(({ field }) => varcheck.match(field.nameOverride, name))?.column;

  /** Also of what is still being typed, in case the app ends before the field is left. */
  recordText(entry: FormEntry, text: string): void {
    const enteredTexts = this.enteredTexts.peek();
    this.enteredTexts.value = [
      ...(enteredTexts.at(-1)?.entry === entry ? enteredTexts.slice(0, -1) : enteredTexts),
      { entry, text },
    ];
  }

  keep = (column: string, text: string): void => {
    const entry = this.#entry(column);
    if (entry) this.recordText(entry, text);
  };

  /** The user's entry, and all that follows from it. */
  enter(entry: FormEntry, text: string): Promise<void> {
    this.recordText(entry, text);
    return this.#take(entry, text);
  }

  /** What a choice has set beside its field can't be had again from the field's text: it is no step to be repeated. */
  choose(entry: FormEntry, text: string): Promise<void> {
    this.enteredTexts.value = this.enteredTexts.peek().filter((step) => step.entry !== entry);
    return this.#take(entry, text);
  }

  /** Nothing follows from what can't be read. */
  async #take(entry: FormEntry, text: string): Promise<void> {
    entry.take(text);
    if (entry.inputError) return;
    await this.trackWork(Promise.resolve(entry.field.onChange?.(this, entry.column)));
  }

  /** Whoever saves waits for it. */
  trackWork(work: Promise<unknown>): Promise<unknown> {
    this.#following.add(work);
    return work.finally(() => this.#following.delete(work));
  }

  /** Comes back when every choice is read, and all that follows from the entries is done. */
  async waitForWork(): Promise<void> {
    while (this.#following.size) await Promise.allSettled(this.#following);
  }
}
