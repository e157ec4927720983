import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { extraColumns, extraFields } from '#forms/reports/sections/inventory/listedLine';
import { receiptLines } from '#records/account/paymentReceipt';
import { loginTexts } from '#session/language/loginTexts';
import { problemTexts } from '#session/language/problemTexts';
import { setupTexts } from '#session/language/setupTexts';
import { catalogueCodes } from './codes/catalogue';
import { questionnaireCodes } from './codes/questionnaires';
import { dictionary, translationLines } from './dictionary';
import { officeMenuCodes } from './menus';

test('a text has one German, whichever subject lists it', () => {
  const german = new Map(dictionary.map(({ l1, l2 }) => [l1, l2]));
  expect(translationLines.filter(([english, own]) => german.get(english) !== own)).toEqual([]);
});

test('a translation has the places for all that is filled in', () => {
  const places = (text = '') => String(text.match(/%\d/g)?.toSorted() ?? '');
  expect(
    translationLines.filter(([english, ...others]) => others.some((text) => places(text) !== places(english))),
  ).toEqual([]);
});

test('the catalogue, the questions, the menus and what reports print by their names have their German', () => {
  const known = new Set(translationLines.map(([english]) => english));
  const texts = [...catalogueCodes, ...questionnaireCodes, ...officeMenuCodes].map(({ cdesc }) => cdesc);
  const extras = extraFields({ extrainventoryfields: String(Object.keys(extraColumns)) } as never);
  const labels = [...receiptLines.map(([label]) => label), ...extras.map(({ label }) => label)];
  expect([...texts, ...labels].filter((text) => !known.has(text))).toEqual([]);
});

/** Where the code writes words for the user: an option of a command, field or window, or what is handed to a message. */
const word = /'((?:[^'\\\n]|\\.)+)'|"([^"\n]+)"/.source;
const shown = new RegExp(
  `(?:\\b(?:text|title|label|caption|empty|emptyText|placeholder|desc|group|help|failure|remark|question|status|header|total|report)(?:: |=)|\\b(?:translate|alert|popup|askYesNo|askToContinue|confirm|prompt|say|addReason|fail|UserFacingError)\\(\\s*)(?:${word})`,
  'g',
);
const isWord = (text: string) => /^\W*([A-Z%].*[a-z]|[a-z]+ \w)/s.test(text) && !text.includes('${');

function textsOf(file: string): string[] {
  const code = readFileSync(file, 'utf8').replace(/\/\*[\s\S]*?\*\/|(?<=^|\s)\/\/.*/g, '');
  return [...code.matchAll(shown)].map(([, single, double]) =>
    JSON.parse(`"${(single ?? double)!.replace(/\\'/g, "'").replaceAll('"', '\\"')}"`),
  );
}

test('what the screens say has its German', () => {
  const known = new Set([
    ...translationLines.map(([english]) => english),
    ...Object.keys({ ...loginTexts, ...setupTexts, ...problemTexts }),
  ]);
  const files = ['scripts/core', 'scripts/forms', 'templates', 'views'].flatMap((root) =>
    readdirSync(root, { recursive: true, encoding: 'utf8' }).map((file) => `${root}/${file}`),
  );
  const screens = files.filter(
    (file) => /(?<!\.test|\.fixture)\.ts$/.test(file) && !/\/(testPage|small)\/|views\/test/.test(file),
  );
  expect(screens.flatMap(textsOf).filter((text) => isWord(text) && !known.has(text.trim()))).toEqual([]);
});
