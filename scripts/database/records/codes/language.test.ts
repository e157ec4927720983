import { expect, test, vi } from 'vitest';
import { database } from '#database/database';
import { translateLabel } from '#session/language/translation';
import { language } from './language';

test.each([
  ['de-AT', 'Anmeldung'],
  ['ES', 'Acceso'],
  ['pt-BR', ' Login '],
])('on a device in the language %s, the login page says "%s"', async (tag, login) => {
  vi.stubGlobal('navigator', { language: tag });
  await language.getDeviceLanguage();
  expect(language.translateLoginPage(' Login ')).toBe(login);
  expect(language.translateLoginPage('constructor')).toBe('constructor');
});

test.each([
  ['Name:', '<Name>:'],
  [':', '<:>'],
  ['At: 9:', '<At: 9:>'],
  ['Name', '<Name>'],
])('the label %s is translated as %s', (text, expected) => {
  expect(translateLabel(text, (label) => `<${label}>`)).toBe(expected);
});

test('received translations replace the stored ones with the same key', async () => {
  await database.open();
  const [first] = await language.save([{ rowid: 'r1', lid: '7', l1: 'Job' }, { l1: 'Van' }]);
  expect(await language.getByMid('7')).toMatchObject([{ l1: 'Job' }]);
  expect(await language.findLocalIds(['r1', ''])).toEqual(new Map([['r1', first]]));
  await database.delm(language.deleteLanguages({ Language: [{ rowid: 'r1' }, { l1: 'Van' }] }));
  expect(await language.get()).toMatchObject([{ l1: 'Van' }]);
});
