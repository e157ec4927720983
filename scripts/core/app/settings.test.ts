/*
 * Runs the saving of settings and the fine art check against a real database and the code buffer.
 * The tests build on each other: the first opens the database that the second writes to.
 */
import { expect, it } from 'vitest';
import { database } from '../../database/database';
import { code } from '../../database/records/code';
import { loadCodesAll } from '../../database/records/loadCodes';
import { setSetting } from '../session/codes';
import { current } from '../session/current';
import { isFineArt } from './fineArt';
import { saveSetting } from './settings';

it('keeps a changed setting for the next start', async () => {
  await database.open();
  await code.save({ ctype: 'Setting', ccode: 'DateDisplayFormat', ckeyaction: 'DD/MM/YYYY' });
  await loadCodesAll();
  setSetting('DateDisplayFormat', 'MM/DD/YYYY');
  await saveSetting('DateDisplayFormat');
  // A name without a row must not create one, so the query below still finds a single row.
  await saveSetting('Unknown');
  const rows = await code.get({ type: 'Setting' });
  // The changed value goes to `cvalue`, while `ckeyaction` keeps what it was saved with.
  expect(rows.map(({ cvalue, ckeyaction }) => [cvalue, ckeyaction])).toEqual([['MM/DD/YYYY', 'DD/MM/YYYY']]);
});

it('asks the table about a job type that the buffer lacks, and keeps the answer', async () => {
  await code.save({ ctype: 'Dom Type', ccode: 'ART', ccorporate: 'F' });
  // The codes aren't loaded again after the save, so the buffer can't know ART yet. A type without
  // a row and a missing type also count as fine art.
  expect([await isFineArt('ART'), await isFineArt('NONE'), await isFineArt()]).toEqual([true, true, true]);
  await loadCodesAll();
  current.removal = { ...current.removal, rtype: 'ART' };
  expect(await isFineArt(true)).toBe(true);
  await code.save({ ctype: 'SysParam', ccode: 'UseFineArt', cvalue: 'n' });
  await loadCodesAll();
  // The removal is still of type ART, so only the system parameter turns the answer round.
  expect(await isFineArt(true)).toBe(false);
});
