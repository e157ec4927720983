import { beforeEach, describe, expect, it } from 'vitest';
import { fillCodes } from '../codes.fixture';
import { current } from '../current';
import { blankRow, type CodeRow } from '../rows';
import {
  getText,
  languageTag,
  reverseText,
  setTranslations,
  shouldTranslate,
  translate,
  translateOfficeText,
} from './translation';

const row = (ctype: string, ccode: string, columns: Partial<CodeRow>) =>
  blankRow<CodeRow>({ ctype, ccode, cvalue: '', ...columns });

beforeEach(() => {
  current.user = blankRow<CodeRow>({ clanguage: 'German' });
  fillCodes([
    row('Language', 'German', { csort: '2' }),
    row('Language', 'French', { csort: '3' }),
    row('Setting', 'InterfaceLanguage', { cvalue: 'French' }),
    row('SysParam', 'RemovalName', { cvalue: 'Move' }),
    row('SysParam', 'UpliftName', { cvalue: 'Pick-up ($&)' }),
    row('SysParam', 'StorageName', { cvalue: 'Storage Yard' }),
    row('SysParam', 'VolumeName', { cvalue: 'Vol' }),
  ]);
  const texts = [
    { l1: 'Job', l2: 'Auftrag', l3: 'Travail' },
    { l1: 'Save', l2: 'Speichern', l3: '' },
    { l1: 'To', l2: '', l3: 'Vers' },
    { l1: 'To:', l2: '', l3: 'À :' },
    { l1: '%1 of %2', l2: '', l3: '%2 : %1' },
  ];
  setTranslations(texts);
});

describe('translate', () => {
  it.each([
    ['the interface’s language comes before the user’s', 'Job', undefined, 'Travail'],
    ['white space around a text stays', '  Job\n', undefined, '  Travail\n'],
    ['an empty translation shows English', 'Save', undefined, 'Save'],
    ['a label is found without its colon', 'Job: ', undefined, 'Travail: '],
    ['unless it is listed with it', 'To:', undefined, 'À :'],
    ['a number behind it belongs to the user', 'Job 12', undefined, 'Travail 12'],
    ['blanks only', '   ', undefined, '   '],
    ['placeholders may change places, and what fills them is left alone', '%1 of %2', ['%2', 'B'], 'B : %2'],
    ['the tenth is not the first', '%10 %1', [...'abcdefghij'], 'j a'],
    ['nought is a number', '%1 jobs', 0, '0 jobs'],
    ['no parameter', '%1 jobs', undefined, '%1 jobs'],
  ])('%s', (_, text, parameters, result) => {
    expect(translate(text, parameters)).toBe(result);
  });

  it('asks one setting alone whether texts are to be translated', () => expect(shouldTranslate()).toBe(false));
});

it('puts the company’s own words in and takes them out again', () => {
  const [standard, own] = ['Removal, Uplift, Storage, Volume', 'Move, Pick-up ($&), Storage Yard, Vol'];
  for (const text of [standard, own]) {
    expect(getText(text)).toBe(own);
    expect(reverseText(text)).toBe(standard);
  }
});

it.each([
  ['Uplift', 'Enlèvement', 'Uplift'],
  ['Storage box', 'Storage Yard box', 'Storage box'],
])(
  'what the office lists, %s, has the company’s word, in the language of the user; our own texts have the standard one',
  (text, listed, own) => {
    setTranslations([{ l1: 'Pick-up ($&)', l3: 'Enlèvement' } as { l1: string }]);
    expect([translateOfficeText(text), translate(text)]).toEqual([listed, own]);
  },
);

it.each([
  ['Arabic', 'ar'],
  ['German', 'de'],
  ['Our own', ''],
])('tells the browser which language %s is', (name, tag) => {
  fillCodes([row('Language', name, { csort: '2' }), row('Setting', 'TavuLanguage', { cvalue: name })]);
  expect(languageTag()).toBe(tag);
});
