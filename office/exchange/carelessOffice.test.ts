/*
 * Feeds odd answers to the exchange and checks that no row is lost or overwritten on the device or
 * in the office. `answer` puts given tables in place of what the office would say, once or several
 * times. The tests then compare the stored rows, what is still pending and the outcome of the
 * request, which is `done`, `refused` or `unanswered`. Several of them send for real first, so
 * that their rows already have a key of the office when the odd answer comes.
 */
import { expect, test } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { addChair, JOB, jobOf, lineOf, startWork } from './testDevice';

/* What real offices answer that is not as agreed upon: none of it may cost anybody his work. */

const device = await startWork(JOB);

const answer = (tables: object, times = 1) => device.misbehave({ error: JSON.stringify(tables), times });

test('a photo keeps its picture here and in the office when the office names it without', async () => {
  const [tableID] = await database.save('File', { rpidnumber: JOB, fifilename: 'a.jpg', fidata: 'AAAA' });
  expect(await sync.ask({ fileSync: true, silent: true }, 'withChanges')).toMatchObject({ outcome: 'done' });
  const [{ fiid = '' } = {}] = await device.rows('File', { fifilename: 'a.jpg' });
  // Neither an empty text nor `null` may overwrite the picture. The `tableID` compared below shows
  // that the answer did not make a second row either.
  for (const fidata of ['', null]) {
    await answer({ File: [{ fiid, rpidnumber: JOB, fidata }] });
    expect(await device.send({ rpidnumber: JOB })).toBe(true);
  }
  const [stored] = await database.q({ table: 'File', conditions: [{ name: 'fiid', op: 'key', val: fiid }] });
  expect(stored).toMatchObject({ tableID, fidata: 'AAAA' });
});

test('a file whose picture never came here keeps it in the office', async () => {
  const [{ fiid = '' } = {}] = await device.rows('File', { rpidnumber: JOB });
  const [before] = await device.rows('File', { fiid });
  const [own] = await database.q({ table: 'File', conditions: [{ name: 'fiid', op: 'key', val: fiid }] });
  // Empties the picture as if it had never come. The next save is the user's own edit, of the
  // description alone, so the empty picture must not go to the office along with it.
  await database.save('File', { tableID: own!.tableID, fidata: '' }, { bypass: true });
  await database.save('File', { tableID: own!.tableID, fidesc: 'Permit' });
  expect(await sync.ask({ fileSync: true, silent: true }, 'withChanges')).toMatchObject({ outcome: 'done' });
  expect(await device.rows('File', { fiid })).toMatchObject([{ fidesc: 'Permit', fidata: before!.fidata }]);
});

test.each([
  ['errors and nothing else', { Tavu_Error: [{ Error: 'Deadlock: the rows were not saved.' }] }, 'Deadlock'],
  ['nothing at all', {}, 'did not say'],
])('new work stays, and its user reads why, when the office answers with %s', async (_, tables, reason) => {
  // A new line needs a key from the office. An answer without one cannot count as received, so the
  // line has to stay pending and the user gets a reason.
  await addChair('u-1');
  // Repeated so often that further attempts within one `ask` meet the same answer. `misbehave({})`
  // below ends it.
  await answer(tables, 20);
  expect(await device.ask()).toMatchObject({ outcome: 'refused', reason: expect.stringContaining(reason) });
  expect(await device.pending()).toHaveLength(1);
  await device.misbehave({});
  expect(await sync.askAll({ silent: true, userDriven: true, rp: JOB })).toMatchObject({ outcome: 'done' });
  expect(await device.rows('Reminvent', { rcunique: 'u-1' })).toHaveLength(1);
});

test('an office that has nothing to say about mere changes has them, and one that remarks on its rows too', async () => {
  const tableID = await addChair('u-1');
  await device.send();
  // The line has its `riid` by now, so nothing has to be learned from the answer, and an empty one
  // may do for a mere change.
  await database.save('Remcost', { tableID, rccomments: 'Scratched' });
  // Only two empty answers. In the next test they go on, and the same kind of change then ends as
  // `unanswered`.
  await answer({}, 2);
  expect(await device.send()).toBe(true);
  await addChair('u-2');
  // The answer holds a remark and also the key for the new line. The key settles the line, so the
  // outcome is `done`, and the remark is only passed on as its reason.
  await answer({ Tavu_Error: [{ Error: 'Late' }], Reminvent: [{ riid: '77001', rcunique: 'u-2' }] });
  expect(await device.ask()).toMatchObject({ outcome: 'done', reason: 'Late' });
  expect(await device.pending()).toEqual([]);
});

test('whoever says nothing at all to anything is not the office: neither changes nor letters are lost', async () => {
  const tableID = await addChair('u-1');
  await device.send();
  await database.save('Remcost', { tableID, rccomments: 'Scratched' });
  await answer({}, 20);
  expect(await device.ask()).toMatchObject({ outcome: 'unanswered', reason: expect.stringContaining('Wi-Fi') });
  // Rows that are handed over directly, without being stored as changes first, must not be
  // reported as sent either.
  expect(await sync.sendRows(true, { Chat: [{ chsubject: 'Gate' }] })).toMatchObject({ outcome: 'unanswered' });
  await device.misbehave({});
  expect(await device.send()).toBe(true);
  expect(await device.rows('Reminvent', { rcunique: 'u-1' })).toMatchObject([{ rccomments: 'Scratched' }]);
});

test('a colleague’s new piece that comes with his row id takes the place of no other', async () => {
  const own = await addChair('u-own');
  const [contact] = await database.save('Custcon', { rpidnumber: JOB, ccname: 'Hale' });
  await device.send();
  await database.save('Remcost', { tableID: own, rccomments: 'Door is scratched' });
  // Has the `tableID` of the user's own chair, though the `riid` and `rcunique` added below are
  // those of another piece. Matching by `tableID` alone would turn the chair into the mirror and
  // lose the note about the door.
  const mirror = { tableID: own, rpidnumber: JOB, rcinvent: 'Y', rcdesc: 'Mirror' };
  const news = {
    Reminvent: [{ ...mirror, riid: '77002', rcunique: 'u-2' }],
    Custcon: [{ tableID: contact, rpidnumber: JOB, ccid: '77003', ccname: 'Lund' }],
  };
  await answer(news, 2);
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  expect(await lineOf(own)).toMatchObject({ rcdesc: 'Chair', rccomments: 'Door is scratched' });
  // His own new piece has the same id as the colleague's, and both are in one answer.
  const next = await addChair('u-next');
  // Both rows name the same `tableID`, and only `rcunique` tells them apart. The chair was saved
  // as `u-next` and so gets `77005`, while `u-4` has to become a row of its own.
  const answers = [
    { ...mirror, tableID: next, riid: '77004', rcunique: 'u-4' },
    { tableID: next, riid: '77005', rcunique: 'u-next' },
  ];
  await answer({ Reminvent: answers });
  expect(await device.send()).toBe(true);
  expect(await lineOf(next)).toMatchObject({ rcdesc: 'Chair', riid: '77005' });
  const pieces = await database.q({ table: 'Remcost', conditions: [{ name: 'rcdesc', op: 'eq', val: 'Mirror' }] });
  expect(pieces.map(({ riid }) => riid).sort()).toEqual(['77002', '77004']);
  const contacts = await database.q({
    table: 'Custcon',
    conditions: [{ name: 'ccname', op: 'in', val: ['Hale', 'Lund'] }],
  });
  // Contacts are sent without an `rcunique` here, yet "Lund" must not replace "Hale", who has the
  // same `tableID`.
  expect(contacts).toHaveLength(2);
});

test('a record that the office makes anew under another key is the same one', async () => {
  const piece = await addChair('u-1');
  const [contact] = await database.save('Custcon', { rpidnumber: JOB, ccname: 'Hale' });
  await device.send();
  await database.save('Remcost', { tableID: piece, rccomments: 'Scratched' });
  await database.save('Custcon', { tableID: contact, ccmobile: '07700 900555' });
  // Here the rows consist of the `tableID` and a new key only, with nothing that marks them as
  // someone else's. The device has to take over the key on its own row and keep the unsent values.
  await answer({ Reminvent: [{ tableID: piece, riid: '77011' }], Custcon: [{ tableID: contact, ccid: '77012' }] }, 2);
  expect(await device.send()).toBe(true);
  expect(await lineOf(piece)).toMatchObject({ riid: '77011', rccomments: 'Scratched' });
  const conditions = [{ name: 'ccname', op: 'eq', val: 'Hale' }] as const;
  expect(await database.q({ table: 'Custcon', conditions })).toMatchObject([{ tableID: contact, ccid: '77012' }]);
});

test('a job whose number has a dash is a job, with one answer to each question', async () => {
  const question = { rpidnumber: 'HAL-10234', ratype: 'JobChecklist', racode: 'JobPiano', ddid: '0' };
  await answer({
    Rating: [
      { ...question, raid: '9901', raanswer: 'No', radateiso: '2026-12-01' },
      { ...question, raid: '9902', raanswer: 'Yes', radateiso: '2026-12-02' },
    ],
  });
  await device.send();
  // The answer has no row for the job itself, only ratings that name it, and still the job must
  // exist afterwards.
  expect(await jobOf('HAL-10234')).toBeTruthy();
  const conditions = [{ name: 'racode', op: 'eq', val: 'JobPiano' }] as const;
  // Two rows for one question become one. It keeps the first key, `9901`, but takes "Yes", the
  // answer dated a day later than "No".
  expect(await database.q({ table: 'Rating', conditions })).toMatchObject([{ raid: '9901', raanswer: 'Yes' }]);
});

test('an entry of the office goes by its whole key, also when that ends in twelve digits', async () => {
  // The last part consists of digits only and could pass for a key by itself. Both the entry and
  // the line that refers to it must reach the office under the whole text.
  const ddid = '5d1a7c3e-9f02-4b6a-8c11-123456789012';
  const [tableID] = await database.save('Diary', { ddid, rpidnumber: JOB, dddesc: 'Survey' }, { bypass: true });
  await database.save('Diary', { tableID, ddcomment: 'Gate 4' });
  await database.save('Remcost', { rpidnumber: JOB, ddid, rctype: 'Labour', rcdesc: 'Jo Smith', rcact: '4' });
  await device.send();
  expect(await device.rows('Diary', { ddid })).toMatchObject([{ ddcomment: 'Gate 4' }]);
  expect(await device.rows('Remcost', { ddid })).toMatchObject([{ rcact: '4' }]);
});
