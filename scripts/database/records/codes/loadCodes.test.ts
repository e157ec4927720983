import { expect, it } from 'vitest';
import { database } from '#database/database';
import { getBuffer, getBufferList } from '#session/codes';
import { current } from '#session/current';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import { setCurrentRemoval } from '../diary/currentJob';
import { removal } from '../jobs/removal';
import { code } from './code';
import { language } from './language';
import { loadCodesAll } from './loadCodes';

it('loads codes and translations from the database, without losing changes that are stored meanwhile', async () => {
  await database.open();
  await code.save([
    { ctype: 'Setting', ccode: 'TavuLanguage', ckeyaction: 'German' },
    { ctype: 'Language', ccode: 'German', csort: '2' },
    { ctype: 'Room', ccode: 'K', cdesc: 'Kitchen' },
  ]);
  await language.save({ l1: 'Job', l2: 'Auftrag' });
  let loadCount = 0;
  events.on('codesLoaded', () => loadCount++);

  const [kitchen] = await code.getByCode('Room', 'K');
  await Promise.all([loadCodesAll(), code.save({ tableID: kitchen!.tableID, cdesc: 'Galley' }).then(loadCodesAll)]);
  expect(getBuffer('Room', 'K').value).toBe('Galley');
  expect(getBufferList('Room')).toHaveLength(1);
  expect(translate('Job')).toBe('Auftrag');
  expect(loadCount).toBe(2);
});

it('loads branches with their addresses, unlike other codes', async () => {
  await database.open();
  await code.save({ ctype: 'Branch', ccode: 'N', cadd1: '2 Dock Rd', cweb: 'north.example' });
  await loadCodesAll();
  expect(getBuffer('Branch', 'N').record).toMatchObject({ cadd1: '2 Dock Rd', cweb: 'north.example' });
});

it('makes the job current that was selected last', async () => {
  await database.openUser('JO');
  await removal.save([
    { rnumber: '1001', rlast: 'Smith' },
    { rnumber: '1002', rlast: 'Jones' },
  ]);
  const finishedNames: string[] = [];
  await Promise.all([
    setCurrentRemoval('1001', () => finishedNames.push('Smith')),
    setCurrentRemoval('1002', () => finishedNames.push('Jones')),
  ]);
  expect([current.removal.rlast, ...finishedNames]).toEqual(['Jones', 'Jones']);
  await setCurrentRemoval('none');
  expect(current.removal.rnumber).toBe('');
});
