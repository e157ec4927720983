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

/** The login page is shown in the language of the device, because no user is known there yet. */
export async function getDeviceLanguage(): Promise<void> {
  deviceLanguageTag.value = device.language().slice(0, 2).toLowerCase();
}

/** Returns undefined for English. */
const getTranslatedLanguage = () => languages.get(deviceLanguageTag.value as 'de');

export const loginLanguageTag = (): string => (getTranslatedLanguage() ? deviceLanguageTag.value : 'en');

export function translateLoginPage(text: string): string {
  const language = getTranslatedLanguage();
  return (language && texts[text.trim()]?.[language]) ?? text;
}
