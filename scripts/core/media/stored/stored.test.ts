import { effect } from '@preact/signals-core';
import { beforeEach, expect, test, vi } from 'vitest';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { renumberJob } from '#database/reading/jobNumbers';
import { changeFile } from '#records/files/changeFile';
import { file } from '#records/files/file';
import { bb } from '#session/bb';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { blankRow, type CodeRow, type DiaryRow, type RemovalRow } from '#session/rows';
import { plainDates } from '#values/time/dates';
import { clearSignatureFile, findSignature } from '../drawing/signatureFiles';
import { loadFileList, photoCount } from './fileList';
import { createFileSaver } from './fileSaver';

const told = vi.spyOn(message, 'alert').mockResolvedValue(true);
const logOfFiles = async () => (await database.q({ table: 'Sync' })).filter(({ stable }) => stable === 'File');
const signed = (rp: string, ref: string, more = {}) =>
  createFileSaver()(file.create({ rp, ref, type: 'Signature', ...more }));

function workOn(rnumber: string, ddid = ''): void {
  current.removal = blankRow<RemovalRow>({ rnumber });
  current.diary = blankRow<DiaryRow>({ ddid });
  bb.set('isDiary', !!ddid);
}

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  fillCodes([]);
  workOn('R1');
  told.mockClear();
});

test('a count follows whoever writes: the camera, the office, a renumbering, a delete', async () => {
  let count = -1;
  const stop = effect(() => {
    count = photoCount({ rp: 'R1', table: 'removal', ref: 'Origin' });
  });
  const photo = { rpidnumber: 'R1', fitable: 'removal', firef: 'Origin' };
  const first = await createFileSaver()(photo);
  await database.saveAll(
    {
      File: [
        { ...photo, fitable: 'Removal' },
        { ...photo, rpidnumber: 'T9' },
      ],
    },
    { bypass: true },
  );
  await expect.poll(() => count).toBe(2);
  await database.qp({ query: "UPDATE File SET rpidnumber = 'R1'" });
  await expect.poll(() => count).toBe(3);
  await file.del(first);
  await expect.poll(() => count).toBe(2);
  expect(photoCount({ rp: '' })).toBe(0);
  stop();
});

test('the photos of an address are the same ones in the job and in its address book', async () => {
  fillCodes([blankRow<CodeRow>({ ctype: 'SysParam', ccode: 'UpliftName', cvalue: 'Collection' })]);
  const refs = ['Origin', 'Uplift', 'Collection', 'Delivery', 'Destination', 'Storage', 'Uplift 2', 'Collection 2'];
  await database.save(
    'File',
    refs.map((firef) => ({ rpidnumber: 'R1', firef })),
  );
  await loadFileList();
  expect(refs.map((ref) => photoCount({ rp: 'R1', ref }))).toEqual([3, 3, 3, 2, 2, 1, 2, 2]);
});

test('a screen that was opened before the office numbered the job names and finds its files', async () => {
  renumberJob('999999', 'R7');
  await signed('999999', 'Quotation');
  await loadFileList();
  expect(await file.get()).toMatchObject([{ rpidnumber: 'R7', fifilename: expect.stringMatching(/^R7-/) }]);
  expect(photoCount({ rp: '999999' })).toBe(1);
});

test('a file stays with the diary entry for which it was begun, through later changes too', async () => {
  workOn('R1', '31');
  const keep = createFileSaver();
  workOn('R2', '32');
  const tableID = await keep(file.create({ rp: 'R1', type: 'Photo' }));
  await changeFile({ tableID, fitype: 'Photo' }, { fidata: 'AAAA' });
  expect(await file.getByTid(tableID)).toMatchObject([{ rpidnumber: 'R1', ddid: '31', fidata: 'AAAA' }]);
});

test('signatures that are to stay on the device never enter the change log', async () => {
  fillCodes([blankRow<CodeRow>({ ctype: 'Setting', ccode: 'StopSignatureSync', cvalue: 'Yes' })]);
  await changeFile({ tableID: await signed('R1', 'Docket'), fitype: 'Signature' }, { fidesc: 'Other' });
  expect(await logOfFiles()).toEqual([]);
});

test("a signature is found under the key it was saved under, and never another job's", async () => {
  const request = { ref: 'Docket', desc: '', isJob: true };
  const old = await signed('R1', 'Docket', { dateiso: '2020-01-01', desc: 'Client 7/A' });
  const [today, ofDay] = [await signed('R1', 'Docket'), await signed(plainDates.toIso(), 'Docket')];
  const found = async (more = {}) => (await findSignature({ ...request, ...more }))?.tableID;
  expect([await found(), await found({ since: plainDates.toIso() }), await found({ isJob: false })]).toEqual([
    old,
    today,
    ofDay,
  ]);
  expect([await found({ object: '7/A' }), await found({ object: '8' })]).toEqual([old, undefined]);
  workOn('');
  expect(await found()).toBeUndefined();
});

test('a sent signature stays, although its description or a row of the same number waits to be sent', async () => {
  const tableID = await signed('R1', 'Docket');
  await database.qp({ query: "UPDATE Sync SET stable = 'Remcost'" });
  await changeFile({ tableID, fitype: 'Signature' }, { fidesc: 'Other' });
  expect(await clearSignatureFile(tableID, 'Docket')).toBe(false);
  expect(told).toHaveBeenCalledOnce();
  expect(await clearSignatureFile(tableID, 'Docket', { force: true })).toBe(true);
  expect(await file.get()).toEqual([]);
});

test('deleting the signature of a question takes its answer back', async () => {
  const [answer] = await database.save('Rating', { rpidnumber: 'R1', raanswer: 'Signed' });
  expect(await clearSignatureFile(await signed('R1', String(answer)), String(answer))).toBe(true);
  expect(await database.q({ table: 'Rating' })).toMatchObject([{ raanswer: '' }]);
});
