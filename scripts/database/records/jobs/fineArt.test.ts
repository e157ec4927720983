import { expect, it } from 'vitest';
import { database } from '#database/database';
import { code } from '#records/codes/code';
import { loadCodesAll } from '#records/codes/loadCodes';
import { current } from '#session/current';
import { isFineArt } from './fineArt';

it('reads a job type that isn’t loaded from the table, and remembers whether it is fine art', async () => {
  await database.open();
  await code.save({ ctype: 'Dom Type', ccode: 'ART', ccorporate: 'F' });
  expect([await isFineArt('ART'), await isFineArt()]).toEqual([true, true]);
  expect([await isFineArt('NONE'), await isFineArt()]).toEqual([false, false]);
  await loadCodesAll();
  current.removal = { ...current.removal, rtype: 'ART' };
  expect(await isFineArt(true)).toBe(true);
  await code.save({ ctype: 'SysParam', ccode: 'UseFineArt', cvalue: 'n' });
  await loadCodesAll();
  expect(await isFineArt(true)).toBe(false);
});
