import { expect, it } from 'vitest';
import { database } from '#database/database';
import { code } from '#records/codes/code';
import { loadCodesAll } from '#records/codes/loadCodes';
import { setSetting } from '#session/codes';
import { saveSetting } from './settings';

it('a changed setting is stored for the next start of the app', async () => {
  await database.open();
  await code.save({ ctype: 'Setting', ccode: 'DateDisplayFormat', ckeyaction: 'DD/MM/YYYY' });
  await loadCodesAll();
  setSetting('DateDisplayFormat', 'MM/DD/YYYY');
  await saveSetting('DateDisplayFormat');
  await saveSetting('Unknown');
  const rows = await code.get({ type: 'Setting' });
  expect(rows.map(({ cvalue, ckeyaction }) => [cvalue, ckeyaction])).toEqual([['MM/DD/YYYY', 'DD/MM/YYYY']]);
});
