/*
 * Checks how texts get from English into the language on screen, by way of the company's own
 * words. Before each test the reference codes, the user and the list of translations are filled
 * again, because the functions read them from shared state instead of taking them as arguments.
 * French is chosen by the setting and has number 3, so translations come from column `l3`. Single
 * tests then replace the codes or the list with their own.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { fillCodes } from '../codes.fixture';
import { current } from '../current';
import { blankRow, type ReferenceRow } from '../rows';
import {
  getText,
  languageTag,
  reverseText,
  setTranslations,
  shouldTranslate,
  translate,
  translateOfficeText,
} from './translation';

const createCode = (ctype: string, ccode: string, columns: Partial<ReferenceRow>) =>
  blankRow<ReferenceRow>({ ctype, ccode, cvalue: '', ...columns });

beforeEach(() => {
  // The German user has translations in `l2`, so "Auftrag" would appear for "Job" if the user's
  // language won over the setting.
  current.user = blankRow<ReferenceRow>({ clanguage: 'German' });
  fillCodes([
    createCode('Language', 'German', { csort: '2' }),
    createCode('Language', 'French', { csort: '3' }),
    createCode('Setting', 'InterfaceLanguage', { cvalue: 'French' }),
    createCode('SysParam', 'RemovalName', { cvalue: 'Move' }),
    createCode('SysParam', 'UpliftName', { cvalue: 'Pick-up ($&)' }),
    createCode('SysParam', 'StorageName', { cvalue: 'Storage Yard' }),
    createCode('SysParam', 'VolumeName', { cvalue: 'Vol' }),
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

describe('a translated text', () => {
  // "Job: " is trimmed to "Job:", has no translation with its colon and is looked up as "Job". The
  // colon and the space are then put back, which gives "Travail: ".
  it.each([
    ['is in the language of the setting, not in that of the user', 'Job', undefined, 'Travail'],
    ['keeps the spaces around it', '  Job\n', undefined, '  Travail\n'],
    ['stays in English if its translation is empty', 'Save', undefined, 'Save'],
    ['is found without its colon', 'Job: ', undefined, 'Travail: '],
    ['is found with its colon if the office lists it so', 'To:', undefined, 'À :'],
    ['is found without the number that a user has added', 'Job 12', undefined, 'Travail 12'],
    ['may consist of spaces', '   ', undefined, '   '],
    [
      'may have its parameters in another order, and a parameter may look like a placeholder',
      '%1 of %2',
      ['%2', 'B'],
      'B : %2',
    ],
    ['may have more than nine parameters', '%10 %1', [...'abcdefghij'], 'j a'],
    ['may have the parameter 0', '%1 jobs', 0, '0 jobs'],
    ['keeps its placeholder if there is no parameter', '%1 jobs', undefined, '%1 jobs'],
  ])('%s', (_, text, parameters, result) => {
    expect(translate(text, parameters)).toBe(result);
  });

  // French comes from `InterfaceLanguage` here. `TavuLanguage` has no value, so the result is
  // false although texts are translated.
  it('isn’t needed according to `shouldTranslate`, which only reads the setting of the app', () =>
    expect(shouldTranslate()).toBe(false));
});

it('replaces standard words with the company’s own words, and the other way round', () => {
  const standardText = 'Removal, Uplift, Storage, Volume';
  const companyText = 'Move, Pick-up ($&), Storage Yard, Vol';
  // Each function must also leave a text alone that already has its target words. "Storage Yard"
  // contains "Storage", and "Volume" contains "Vol", so a plain replacement would double a part of
  // them.
  for (const text of [standardText, companyText]) {
    expect(getText(text)).toBe(companyText);
    expect(reverseText(text)).toBe(standardText);
  }
});

it.each([
  ['Uplift', 'Enlèvement', 'Uplift'],
  ['Storage box', 'Storage Yard box', 'Storage box'],
])('only in texts of the office, such as "%s", the company’s own words are used: %s', (text, officeText, appText) => {
  // This replaces the whole list. The cast is needed because the parameter type only names `l1`,
  // and a literal with an extra column would not compile.
  setTranslations([{ l1: 'Pick-up ($&)', l3: 'Enlèvement' } as { l1: string }]);
  expect([translateOfficeText(text), translate(text)]).toEqual([officeText, appText]);
});

it.each([
  ['Arabic', 'ar'],
  ['German', 'de'],
  ['Our own', ''],
])('tells the browser which language %s is', (name, tag) => {
  // "Our own" has a column number but no known tag, so the result is empty. Without the number,
  // the texts would count as English and the tag would be "en".
  fillCodes([createCode('Language', name, { csort: '2' }), createCode('Setting', 'TavuLanguage', { cvalue: name })]);
  expect(languageTag()).toBe(tag);
});
