import { signal } from '@preact/signals-core';
import { device } from '#device/device';
import { type LoginTexts, loginTexts } from './loginTexts';
import { problemTexts } from './problemTexts';
import { setupTexts } from './setupTexts';

const languages = new Map([
  ['de', 'German'],
  ['es', 'Spanish'],
  ['fr', 'French'],
] as const);

const texts: LoginTexts = { ...loginTexts, ...setupTexts, ...problemTexts };

const tag = signal('en');

/** Asks the device for its language: the login page speaks it, as nobody is known there yet. */
export async function getDeviceLanguage(): Promise<void> {
  tag.value = device.language().slice(0, 2).toLowerCase();
}

const ownLanguage = () => languages.get(tag.value as 'de');

/** The language of the login page, as browsers name it. */
export const loginLanguageTag = (): string => (ownLanguage() ? tag.value : 'en');

/** The text in the device's language; drawn inside an `effect`, it follows. */
export function translateLoginPage(text: string): string {
  const language = ownLanguage();
  return (language && texts[text.trim()]?.[language]) ?? text;
}
