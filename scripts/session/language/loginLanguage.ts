import { signal } from '@preact/signals-core';
import { device } from '#device/device';
import { type LoginTexts, loginTexts } from './loginTexts';
import { problemTexts } from './problemTexts';
import { setupTexts } from './setupTexts';

/** The languages of the login page besides English, by the tags that browsers use. */
const languages = new Map([
  ['de', 'German'],
  ['es', 'Spanish'],
  ['fr', 'French'],
] as const);

const texts: LoginTexts = { ...loginTexts, ...setupTexts, ...problemTexts };

const deviceLanguageTag = signal('en');

/** Reads the language of the device. The login page is shown in it, because no user is known there yet. */
export async function getDeviceLanguage(): Promise<void> {
  deviceLanguageTag.value = device.language().slice(0, 2).toLowerCase();
}

/** Returns the language of the login page, or undefined for English. */
const getTranslatedLanguage = () => languages.get(deviceLanguageTag.value as 'de');

/** Returns the language of the login page as browsers name it, such as "de". */
export const loginLanguageTag = (): string => (getTranslatedLanguage() ? deviceLanguageTag.value : 'en');

/** Returns a text of the login page in the language of the device. */
export function translateLoginPage(text: string): string {
  const language = getTranslatedLanguage();
  return (language && texts[text.trim()]?.[language]) ?? text;
}
