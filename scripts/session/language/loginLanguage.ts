import { signal } from '@preact/signals-core';
import { device } from '#device/device';
import { type LoginTexts, loginTexts } from './loginTexts';
import { problemTexts } from './problemTexts';
import { setupTexts } from './setupTexts';

type DeviceLanguage = 'English' | 'German' | 'Spanish' | 'French';

const byTag = new Map<string, DeviceLanguage>([
  ['de', 'German'],
  ['es', 'Spanish'],
  ['fr', 'French'],
]);

const texts: LoginTexts = { ...loginTexts, ...setupTexts, ...problemTexts };

const deviceLanguage = signal<DeviceLanguage>('English');

/** Asks the device for its language: the login page speaks it, as nobody is known there yet. */
export async function getDeviceLanguage(): Promise<DeviceLanguage> {
  const tag = device.language();
  if (tag) deviceLanguage.value = byTag.get(tag.slice(0, 2).toLowerCase()) ?? 'English';
  return deviceLanguage.value;
}

export const loginTag = (): string => [...byTag].find(([, language]) => language === deviceLanguage.value)?.[0] ?? 'en';

/** The text in the device's language; drawn inside an `effect`, it follows. */
export function translateLoginPage(text: string): string {
  const language = deviceLanguage.value;
  if (language === 'English') return text;
  const key = text.trim();
  return Object.hasOwn(texts, key) ? (texts[key]?.[language] ?? text) : text;
}
