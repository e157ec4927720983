import { expect, test } from 'vitest';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { setMode, usualMode } from './mode';

const at = (tableID: number, ddtype: string) =>
  Object.assign(current, { removal: { ...current.removal, tableID }, diary: { ...current.diary, ddtype } });

test('who packs goes on packing when the app was ended; a survey and a colleague start as usual', () => {
  fillCodes([]);
  current.user = { ...current.user, ccode: 'KIM' };
  at(7, 'Uplift');
  setMode('A');
  expect(usualMode()).toBe('A');
  at(8, 'Uplift');
  expect(usualMode()).toBe('A');
  at(8, 'Survey');
  expect(usualMode()).toBe('E');
  at(7, 'Uplift');
  current.user = { ...current.user, ccode: 'LOU' };
  expect(usualMode()).toBe('E');
});
