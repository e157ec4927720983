import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { officeMenuCodes } from './company/menus';

/*
 * The page docs/support.md quotes what phones show. If this test fails, the app no longer has one of these texts, so
 * correct the page.
 */

const readText = (path: string): string => readFileSync(new URL(`../${path}`, import.meta.url), 'utf8');

/** Messages are in quotation marks, buttons and menus in bold. What a caller says is in both, and isn't checked. */
function readQuotedTexts(): string[] {
  const page = readText('docs/support.md').replace(/\*\*".*?"\*\*/g, '');
  return [...page.matchAll(/"(.*?)"|\*\*(.*?)\*\*/g)].map(([, message, button]) => (message ?? button)!);
}

/** Without tests and comments, and without the translations, which may still have a text that the app no longer shows. */
function readAppCode(): string {
  const files = ['scripts', 'views', 'templates', 'public/include'].flatMap((folder) =>
    readdirSync(new URL(`../${folder}`, import.meta.url), { recursive: true, encoding: 'utf8' }).map(
      (file) => `${folder}/${file}`,
    ),
  );
  const isAppCode = (file: string) => /(?<!\.test|\.fixture)\.[jt]s$/.test(file) && !file.includes('session/language');
  return ['index.html', ...files.filter(isAppCode)]
    .map((file) => readText(file).replace(/\/\*[\s\S]*?\*\/|(?<=^|\s)\/\/.*/gm, ''))
    .join('\n');
}

test('the page for the support quotes messages, buttons and menus as the phone shows them', () => {
  const menuTitles = officeMenuCodes.map(({ cdesc }) => `'${cdesc}'`);
  const shownTexts = [readAppCode(), ...menuTitles].join('\n');
  /** The text has to be complete, but "…" stands for any part of it. */
  const isShown = (text: string) => {
    const pattern = text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&').replaceAll('…', '.*');
    return new RegExp(`(['"\`])${pattern}\\1|>${pattern}<`).test(shownTexts);
  };
  expect(readQuotedTexts().filter((text) => !isShown(text))).toEqual([]);
});
