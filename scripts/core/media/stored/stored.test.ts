/*
 * Runs the file list, the file saver and the signature functions together on the local database;
 * only the alert is replaced. Each test starts with cleared data, the user KIM, no codes and job
 * R1 without a diary entry, and may then switch the job or the codes itself. Files are stored
 * through `createFileSaver` or written to their table directly, and then read back as counts,
 * search results or rows.
 */
import { effect } from '@preact/signals-core';
import { beforeEach, expect, test, vi } from 'vitest';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { recordServerNumber } from '#database/reading/jobNumbers';
import { changeFile } from '#records/files/changeFile';
import { file } from '#records/files/file';
import { bb } from '#session/bb';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { blankRow, type DiaryEntryRow, type JobRow, type ReferenceRow } from '#session/rows';
import { plainDates } from '#values/time/dates';
import { clearSignatureFile, findSignature } from '../drawing/signatureFiles';
import { fileCountOf, loadFileList } from './fileList';
import { createFileSaver } from './fileSaver';

/**
 * Resolves at once, so code that awaits the alert goes on without a user. `beforeEach` clears the
 * recorded calls, so a test counts only its own.
 */
const alertUser = vi.spyOn(message, 'alert').mockResolvedValue(true);
const readFileChanges = async () => (await database.q({ table: 'Sync' })).filter(({ stable }) => stable === 'File');
const saveSignature = (rp: string, ref: string, more = {}) =>
  createFileSaver()(file.create({ rp, ref, type: 'Signature', ...more }));

/**
 * Without a `ddid`, this also turns `isDiary` off, so the diary entry of one test doesn't carry
 * over into the next.
 */
function setCurrentJob(rnumber: string, ddid = ''): void {
  current.removal = blankRow<JobRow>({ rnumber });
  current.diary = blankRow<DiaryEntryRow>({ ddid });
  bb.set('isDiary', !!ddid);
}

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  fillCodes([]);
  setCurrentJob('R1');
  alertUser.mockClear();
});

test('the number of photos is always right: after a photo, a sync, another job number and a deletion', async () => {
  let count = -1;
  const stopEffect = effect(() => {
    count = fileCountOf({ rp: 'R1', table: 'removal', ref: 'Origin' });
  });
  const photo = { rpidnumber: 'R1', fitable: 'removal', firef: 'Origin' };
  const firstId = await createFileSaver()(photo);
  // Only the first of these two rows counts: table names are compared in lower case, so "Removal"
  // matches, while T9 is another job. With the photo saved before, that makes 2.
  await database.saveAll(
    {
      File: [
        { ...photo, fitable: 'Removal' },
        { ...photo, rpidnumber: 'T9' },
      ],
    },
    { bypass: true },
  );
  // The list is read again asynchronously after a change, and only then does the effect see the
  // new count, so poll for it.
  await expect.poll(() => count).toBe(2);
  await database.qp({ query: "UPDATE File SET rpidnumber = 'R1'" });
  await expect.poll(() => count).toBe(3);
  await file.del(firstId);
  await expect.poll(() => count).toBe(2);
  // An empty `rp` is a value to match, not a missing key. It only finds files without a job
  // number, and there are none.
  expect(fileCountOf({ rp: '' })).toBe(0);
  stopEffect();
});

test('a job and its address book show the same photos of an address, although they call it differently', async () => {
  fillCodes([blankRow<ReferenceRow>({ ctype: 'SysParam', ccode: 'UpliftName', cvalue: 'Collection' })]);
  const refs = ['Origin', 'Uplift', 'Collection', 'Delivery', 'Destination', 'Storage', 'Uplift 2', 'Collection 2'];
  await database.save(
    'File',
    refs.map((firef) => ({ rpidnumber: 'R1', firef })),
  );
  await loadFileList();
  // "Collection" is translated back to "Uplift", which the address book calls "Origin", so three
  // files share one key. "Uplift 2" and "Collection 2" also meet, but stay apart from "Origin",
  // because the map only knows the exact names.
  expect(refs.map((ref) => fileCountOf({ rp: 'R1', ref }))).toEqual([3, 3, 3, 2, 2, 1, 2, 2]);
});

test('a page that still uses the temporary number of a job stores and finds the files of the job', async () => {
  recordServerNumber('999999', 'R7');
  await saveSignature('999999', 'Quotation');
  await loadFileList();
  expect(await file.get()).toMatchObject([{ rpidnumber: 'R7', fifilename: expect.stringMatching(/^R7-/) }]);
  expect(fileCountOf({ rp: '999999' })).toBe(1);
});

test('a photo belongs to the diary entry that was current when the camera was opened, also after it was changed', async () => {
  setCurrentJob('R1', '31');
  const saveFile = createFileSaver();
  // The saver has already taken entry 31, so this switch to 32 must not reach the file.
  setCurrentJob('R2', '32');
  const tableID = await saveFile(file.create({ rp: 'R1', type: 'Photo' }));
  await changeFile({ tableID, fitype: 'Photo' }, { fidata: 'AAAA' });
  expect(await file.getByTid(tableID)).toMatchObject([{ rpidnumber: 'R1', ddid: '31', fidata: 'AAAA' }]);
});

test('signatures are never sent to the office if the company doesn’t want that', async () => {
  fillCodes([blankRow<ReferenceRow>({ ctype: 'Setting', ccode: 'StopSignatureSync', cvalue: 'Yes' })]);
  await changeFile({ tableID: await saveSignature('R1', 'Docket'), fitype: 'Signature' }, { fidesc: 'Other' });
  expect(await readFileChanges()).toEqual([]);
});

test('a signature is found for its job or day, by its date and by its object, but never for another job', async () => {
  const request = { ref: 'Docket', desc: '', isJob: true };
  const oldSignature = await saveSignature('R1', 'Docket', { dateiso: '2020-01-01', desc: 'Client 7/A' });
  const todaysSignature = await saveSignature('R1', 'Docket');
  const signatureOfDay = await saveSignature(plainDates.toIso(), 'Docket');
  const findId = async (more = {}) => (await findSignature({ ...request, ...more }))?.tableID;
  expect([await findId(), await findId({ since: plainDates.toIso() }), await findId({ isJob: false })]).toEqual([
    oldSignature,
    todaysSignature,
    signatureOfDay,
  ]);
  expect([await findId({ object: '7/A' }), await findId({ object: '8' })]).toEqual([oldSignature, undefined]);
  setCurrentJob('');
  expect(await findId()).toBeUndefined();
});

test('a signature that the office has can’t be deleted, even if a change of it is pending', async () => {
  const tableID = await saveSignature('R1', 'Docket');
  // Assigns the pending change of the new signature to another table, so the signature looks as if
  // it had been sent. The next change concerns `File` again, but must not make the signature count
  // as unsent.
  await database.qp({ query: "UPDATE Sync SET stable = 'Remcost'" });
  await changeFile({ tableID, fitype: 'Signature' }, { fidesc: 'Other' });
  expect(await clearSignatureFile(tableID, 'Docket')).toBe(false);
  expect(alertUser).toHaveBeenCalledOnce();
  expect(await clearSignatureFile(tableID, 'Docket', { force: true })).toBe(true);
  expect(await file.get()).toEqual([]);
});

test('after its signature was deleted, a question is unanswered again', async () => {
  // The row ID of the answer is the `ref` of its signature, which links the two when the signature
  // is cleared.
  const [answer] = await database.save('Rating', { rpidnumber: 'R1', raanswer: 'Signed' });
  expect(await clearSignatureFile(await saveSignature('R1', String(answer)), String(answer))).toBe(true);
  expect(await database.q({ table: 'Rating' })).toMatchObject([{ raanswer: '' }]);
});
