import { computed, signal } from '@preact/signals-core';
import { replaceAll } from '#values/text/strings';
import { getBuffer, getParameter, getSetting } from '../codes';
import { current } from '../current';

export type TextParameter = string | number | boolean | null | undefined;

/** By English text: the office's rows with the English text in `l1` and the other languages in `l2`, `l3` … */
const translations = signal<ReadonlyMap<string, { l1: string }>>(new Map());

const language = computed(
  () => getSetting('TavuLanguage').value || getSetting('InterfaceLanguage').value || current.user.clanguage,
);

/** The column that holds the user's language; none while texts are shown in English. */
const column = computed(() => {
  if (!language.value || language.value === 'English') return undefined;
  const { csort } = getBuffer('Language', language.value).record;
  return csort ? `l${csort}` : undefined;
});

/** By the English names that offices give their languages. */
const tags = computed(() => {
  const names = new Intl.DisplayNames('en', { type: 'language' });
  const known = 'ar bg cs da de el es et fa fi fr he hr hu it lt lv nl no pl pt ro ru sk sl sr sv tr uk ur'.split(' ');
  return new Map(known.map((tag) => [names.of(tag), tag]));
});

/** By which browsers break words and read them out; empty for a language that we can't name. */
export const languageTag = (): string => (column.value ? (tags.value.get(language.value) ?? '') : 'en');

export function setTranslations(rows: readonly { l1: string }[]): void {
  translations.value = new Map(rows.map((row) => [row.l1, row]));
}

/** The colon behind a label is no part of its words. */
export function translateLabel(text: string, inWords: (text: string) => string): string {
  const words = text.slice(0, -1);
  return words && text.indexOf(':') === words.length ? `${inWords(words)}:` : inWords(text);
}

const entryOf = (words: string): string | undefined =>
  (translations.value.get(words) as Record<string, string> | undefined)?.[column.value ?? ''];

/** "Bedroom 2" is a bedroom: what a user has numbered is listed without its number. */
function ofNumbered(words: string): string {
  const [, name = '', end = ''] = /^(.*?\D)(\s*\d+)$/.exec(words) ?? [];
  const own = name && entryOf(name.trim());
  return own ? own + end : words;
}

/** The standard words that a company may call by its own, in the order in which they are replaced. */
const standardWords =
  'System Docket Removal Uplift Volume Storage Waybill MoveManager Insurance Corporate Inspection Referral'.split(' ');

const wording = computed(() =>
  standardWords.map((standard) => ({ standard, own: getParameter(`${standard}Name`) })).filter(({ own }) => own),
);

/** One of the two may hold the other, as in "Storage Yard" or "Vol": what the text calls so already stays. */
const exchange = (text: string, from: string, to: string): string =>
  replaceAll(to.includes(from) ? replaceAll(text, to, from) : text, from, to);

/** The text with the company's own words in place of the standard ones. */
export const getText = (text: string): string =>
  wording.value.reduce((result, { standard, own }) => exchange(result, standard, own), text);

/** The text with the standard words in place of the company's own. */
export const reverseText = (text: string): string =>
  wording.value.reduce((result, { standard, own }) => exchange(result, own, standard), text);

/** The office lists most labels without their colon; one that it lists with it is taken as it stands. */
function look(text: string): string {
  const words = text.trim();
  if (!column.value || !words) return text;
  return text.replace(
    words,
    () => entryOf(words) || translateLabel(words, (label) => entryOf(label) || ofNumbered(label)),
  );
}

/** In one pass: a parameter may hold a "%2" itself, and "%10" is not "%1" with a nought. */
function fill(text: string, parameters: readonly TextParameter[]): string {
  return text.replace(/%(\d+)/g, (mark, number) =>
    number - 1 in parameters ? String(parameters[number - 1] ?? '') : mark,
  );
}

/**
 * The text in the user's language, with `%1`, `%2` … filled by the parameters: one value, or a list.
 * Read inside an `effect`, it follows the language.
 */
export function translate(text: string, parameters?: TextParameter | readonly TextParameter[]): string {
  const translated = look(text);
  if (parameters === undefined || parameters === null) return translated;
  return fill(translated, Array.isArray(parameters) ? parameters : [parameters as TextParameter]);
}

/** What the office's lists call something, in the words of the company and of the user. */
export const translateOfficeText = (text: string): string => translate(getText(text));

// Offered by name; the app itself has no caller.
export const shouldTranslate = (): boolean => !['', 'English'].includes(getSetting('TavuLanguage').value);
