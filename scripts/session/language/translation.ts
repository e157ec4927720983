import { computed, signal } from '@preact/signals-core';
import { replaceAll } from '#values/text/strings';
import { getBuffer, getParameter, getSetting } from '../codes';
import { current } from '../current';

/*
 * The texts of the app are written in English. The office has a list with their translations, and a company may also
 * have its own word for some standard words, such as "Move" for "Removal".
 */

export type TextParameter = string | number | boolean | null | undefined;

/** Each row has the English text in the column `l1` and the other languages in `l2`, `l3` and so on. */
const translations = signal<ReadonlyMap<string, { l1: string }>>(new Map());

/** The English name of the user's language, such as "German". */
const userLanguage = computed(
  () => getSetting('TavuLanguage').value || getSetting('InterfaceLanguage').value || current.user.clanguage,
);

/** Is undefined if the texts are shown in English. */
const translationColumn = computed(() => {
  if (!userLanguage.value || userLanguage.value === 'English') return undefined;
  const { csort: languageNumber } = getBuffer('Language', userLanguage.value).record;
  return languageNumber ? `l${languageNumber}` : undefined;
});

/** The tags of languages by their English names, such as "de" for "German". */
const tagsByName = computed(() => {
  const languageNames = new Intl.DisplayNames('en', { type: 'language' });
  const tags = 'ar bg cs da de el es et fa fi fr he hr hu it lt lv nl no pl pt ro ru sk sl sr sv tr uk ur'.split(' ');
  return new Map(tags.map((tag) => [languageNames.of(tag), tag]));
});

/** Lets browsers hyphenate words and read them aloud correctly. Is empty if the language has an unknown name. */
export const languageTag = (): string =>
  translationColumn.value ? (tagsByName.value.get(userLanguage.value) ?? '') : 'en';

export function setTranslations(rows: readonly { l1: string }[]): void {
  translations.value = new Map(rows.map((row) => [row.l1, row]));
}

/** A colon at the end of the label isn't translated. */
export function translateLabel(label: string, translateText: (text: string) => string): string {
  const labelWithoutEnd = label.slice(0, -1);
  const hasColonAtEnd = labelWithoutEnd && label.indexOf(':') === labelWithoutEnd.length;
  return hasColonAtEnd ? `${translateText(labelWithoutEnd)}:` : translateText(label);
}

const findTranslation = (text: string): string | undefined =>
  (translations.value.get(text) as Record<string, string> | undefined)?.[translationColumn.value ?? ''];

/** Users add numbers to texts, such as "Bedroom 2". The list of translations only has "Bedroom". */
function translateNumberedText(text: string): string {
  const [, name = '', number = ''] = /^(.*?\D)(\s*\d+)$/.exec(text) ?? [];
  const translatedName = name && findTranslation(name.trim());
  return translatedName ? translatedName + number : text;
}

/** These words are replaced in this order. */
const standardWords =
  'System Docket Removal Uplift Volume Storage Waybill MoveManager Insurance Corporate Inspection Referral'.split(' ');

const companyWords = computed(() =>
  standardWords
    .map((standardWord) => ({ standardWord, companyWord: getParameter(`${standardWord}Name`) }))
    .filter(({ companyWord }) => companyWord),
);

/** Replaces a word only once: "Storage Yard" doesn't become "Storage Yard Yard". */
function replaceWord(text: string, oldWord: string, newWord: string): string {
  const textWithOldWord = newWord.includes(oldWord) ? replaceAll(text, newWord, oldWord) : text;
  return replaceAll(textWithOldWord, oldWord, newWord);
}

/** Replaces the standard words in a text with the company's own words. */
export const getText = (text: string): string =>
  companyWords.value.reduce(
    (result, { standardWord, companyWord }) => replaceWord(result, standardWord, companyWord),
    text,
  );

/** Replaces the company's own words in a text with the standard words. */
export const reverseText = (text: string): string =>
  companyWords.value.reduce(
    (result, { standardWord, companyWord }) => replaceWord(result, companyWord, standardWord),
    text,
  );

/** The office lists most labels without their colon. If it lists one with the colon, that translation is used. */
function findTextInUserLanguage(text: string): string {
  const trimmedText = text.trim();
  if (!translationColumn.value || !trimmedText) return text;
  const translateWithoutColon = (label: string) => findTranslation(label) || translateNumberedText(label);
  return text.replace(
    trimmedText,
    () => findTranslation(trimmedText) || translateLabel(trimmedText, translateWithoutColon),
  );
}

/** All parameters are inserted at once, because a parameter may have a "%". */
function insertParameters(text: string, parameters: readonly TextParameter[]): string {
  return text.replace(/%(\d+)/g, (placeholder, number) =>
    number - 1 in parameters ? String(parameters[number - 1] ?? '') : placeholder,
  );
}

/** The parameters replace "%1", "%2" and so on. An `effect` that calls this runs again when the language changes. */
export function translate(text: string, parameters?: TextParameter | readonly TextParameter[]): string {
  const translatedText = findTextInUserLanguage(text);
  if (parameters === undefined || parameters === null) return translatedText;
  return insertParameters(translatedText, Array.isArray(parameters) ? parameters : [parameters as TextParameter]);
}

/** For texts from the codes of the office. The company's own words are inserted before the translation. */
export const translateOfficeText = (text: string): string => translate(getText(text));

// The app doesn't use this function yet. Keep it and its name.
export const shouldTranslate = (): boolean => !['', 'English'].includes(getSetting('TavuLanguage').value);
