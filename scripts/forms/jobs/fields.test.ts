import { expect, test } from 'vitest';
import { readLookupRows } from '#core/toolkit/lookup/lookupRows';
import { database } from '#database/database';
import { code } from '#records/codes/code';
import { loadCodesAll } from '#records/codes/loadCodes';
import { current } from '#session/current';
import { branchField, jobTypeField } from './fields';

test('the form of a job offers every branch and type that the user may see, whatever the job has now', async () => {
  await database.open();
  await code.save([
    { ctype: 'Setting', ccode: 'BranchFilter', cvalue: 'Yes' },
    ...['HAL', 'WES', 'FAR'].map((ccode) => ({ ctype: 'Branch', ccode, cbranch: ccode, cshowbrch: ccode })),
    ...['DOM', 'INT'].map((ccode) => ({ ctype: 'Dom Type', ccode, cshowcc: ccode })),
  ]);
  await loadCodesAll();
  current.user = { ...current.user, cbranchread: 'hal,wes' };
  current.removal = { ...current.removal, rnumber: 'R1', rbrch: 'HAL', rtype: 'DOM' };
  const readOfferedCodes = async ({ lookup } = branchField()) =>
    readLookupRows({ rows: await lookup?.rows?.(), isAlternate: true });
  expect(await readOfferedCodes(branchField())).toMatchObject([{ ccode: 'HAL' }, { ccode: 'WES' }]);
  expect(await readOfferedCodes(jobTypeField())).toMatchObject([{ ccode: 'DOM' }, { ccode: 'INT' }]);
});
