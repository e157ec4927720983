/*
 * Tests export and import of backups against a practice office, above all that unsent work reaches
 * the office exactly once. Most tests enter work, write a backup, change the phone or the office,
 * import the text and send again. Then they compare rows at the office, on the device or on both.
 * The mocked `confirm` stands for the user's answer about whether the changes were sent, and it is
 * set anew before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { sendAutomaticMessages } from '#core/mail/automaticMessages';
import { mail } from '#core/mail/mail';
import { addToOutbox } from '#core/mail/outbox';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { createJobRows } from '#forms/jobs/add/newJob';
import { writeBackup } from '#forms/tools/backup/backupText';
import { exportBackup } from '#forms/tools/backup/exportBackup';
import { importBackup } from '#forms/tools/backup/importBackup';
import { file } from '#records/files/file';
import { removal } from '#records/jobs/removal';
import { event } from '#records/messages/event';
import { addChair, JOB, startDeviceWithJobs } from '../testDevice';

/*
 * A backup contains changes that were not sent when it was made. Importing it must neither send them a second time nor
 * lose them.
 */

const device = await startDeviceWithJobs(JOB);

/** The buttons of the question whether the changes in the backup were sent since. `NO_ANSWER` goes back. */
const [NO_ANSWER, WERE_SENT, WERE_NOT_SENT] = [0, 1, 2];
const confirm = vi.spyOn(message, 'confirm');
/**
 * The reset also forgets earlier calls, so a check on `confirm` counts only the questions since
 * the last `mockAnswer`.
 */
const mockAnswer = (pressedButton: number) => confirm.mockReset().mockResolvedValue(pressedButton);

/**
 * The request names `JOB`, but the tests rely on pending changes of other jobs going too, such as
 * those of the new job 999999.
 */
const sendChanges = () => sync.sendPendingChanges({ silent: true, userDriven: true, rpidnumber: JOB });
/**
 * `writeBackup` returns the text in parts, and the `Blob` joins them into the one string that
 * `importBackup` takes.
 */
const createBackup = async () => new Blob((await writeBackup('JS', database.getDb())).parts).text();

/** Returns a backup that was made before anything was sent. */
async function enterWorkAndBackUp(): Promise<string> {
  // The app recognises by the last events whether a backup was made from the same database.
  await event.add({ type: 'Employee', brief: 'Login', level: '3' });
  const hours = { rpidnumber: JOB, rctype: 'Labour', rcdesc: 'Depot work', rcact: '8' };
  await database.save('Remcost', { ...hours, rcunique: 'h-1' });
  // 999999 is a temporary number. The office gives the job its own number when it is sent, and the
  // contact below must follow it.
  await database.save('Removal', { rnumber: '999999', rnum: '999999', rlast: 'Sigma' });
  await database.save('Custcon', { rpidnumber: '999999', ccname: 'Sigma' });
  return createBackup();
}

/** How many of the hours, jobs and contacts exist, first at the office and then on the device. */
async function countWork(): Promise<number[][]> {
  const officeRows = [
    await device.officeRows('Remcost', { rcdesc: 'Depot work' }),
    await device.officeRows('Removal', { rlast: 'Sigma' }),
    await device.officeRows('Custcon', { ccname: 'Sigma' }),
  ];
  // The order is that of `officeRows`, so that a position means the same in both lists: hours,
  // job, contact.
  const queries = [
    ['Remcost', 'rcdesc', 'Depot work'],
    ['Removal', 'rlast', 'Sigma'],
    ['Custcon', 'ccname', 'Sigma'],
  ] as const;
  // The cast is needed because the type checker can't tell that each column belongs to the table
  // beside it.
  const storedRows = await Promise.all(
    queries.map(([table, name, val]) => database.q({ table, conditions: [{ name: name as never, op: 'eq', val }] })),
  );
  return [officeRows.map(({ length }) => length), storedRows.map(({ length }) => length)];
}

// `void` matters here: `mockAnswer` returns the mock, which is a function, and Vitest would call a
// function returned from `beforeEach` as a clean-up after the test.
beforeEach(() => void mockAnswer(NO_ANSWER));

test('a backup that is imported on its own phone after everything was sent asks nothing and duplicates nothing', async () => {
  // A complete job with a survey and an item. Its totals change after it was sent, because the app calculates them.
  await database.saveAll(createJobRows({ rnumber: '999998', rlast: 'Omega' }, 'JS'));
  // The values override those of `addChair`, so the chair belongs to the new job 999998 and not to
  // `JOB`.
  await addChair('c-1', { rpidnumber: '999998', rcest: '2', rccubetot: '1.5' });
  const backup = await enterWorkAndBackUp();
  await sendChanges();
  // The second round shows that importing the same backup again adds nothing either.
  for (let round = 0; round < 2; round++) {
    expect(await importBackup(backup)).toBeUndefined();
    await sendChanges();
  }
  expect(confirm).not.toHaveBeenCalled();
  expect(await device.officeRows('Removal', { rlast: 'Omega' })).toHaveLength(1);
  expect(await countWork()).toEqual([
    [1, 1, 1],
    [1, 1, 1],
  ]);
});

test('an import recognises a new job that was sent, even if the office has filled its empty columns with zeros', async () => {
  const backup = await enterWorkAndBackUp();
  await sendChanges();
  // The temporary number is no longer valid at the office, so the job is found by its name. The
  // defaults only keep the destructuring from throwing if there is no row.
  const [{ rnumber: officeNumber = '' } = {}] = await device.officeRows('Removal', { rlast: 'Sigma' });
  await device.editOfficeRows('Removal', { rnumber: officeNumber, rinsval: '0.00' });
  expect(await device.send({ rpidnumber: officeNumber })).toBe(true);
  // Makes sure that the zeros have reached the device. Otherwise the import would meet the same
  // empty column as in the backup, and the test would prove nothing.
  expect(await removal.getByRp(officeNumber)).toMatchObject([{ rinsval: '0.00' }]);
  expect(await importBackup(backup)).toBeUndefined();
  expect(confirm).not.toHaveBeenCalled();
});

test.each([
  ['sent since', WERE_SENT, [1, 1, 1]],
  ['not sent', WERE_NOT_SENT, [1, 1, 1]],
])(
  'an import on an empty phone asks whether the changes were sent. If they were %s, the office has them once',
  async (state, answer, expectedCounts) => {
    const backup = await enterWorkAndBackUp();
    if (state === 'sent since') await sendChanges();
    // This also removes the events by which the app would recognise its own database, so it has to
    // ask.
    await database.deleteData(true);
    mockAnswer(answer);
    expect(await importBackup(backup)).toBeUndefined();
    await sendChanges();
    expect(confirm).toHaveBeenCalledOnce();
    // Only the office's counts are compared. In both cases each row must exist there once, whether
    // it came from the first sending or from the backup.
    const [officeCounts] = await countWork();
    expect(officeCounts).toEqual(expectedCounts);
  },
);

test('a new job from a backup is not confused with another job that had the same temporary number on this phone', async () => {
  const backup = await enterWorkAndBackUp();
  await database.deleteData(true);
  await database.save('Removal', { rnumber: '999999', rnum: '999999', rlast: 'Lambert' });
  // Lambert gets its own number from the office here, which frees 999999 on the phone before Sigma
  // comes back with it.
  await sendChanges();
  mockAnswer(WERE_NOT_SENT);
  expect(await importBackup(backup)).toBeUndefined();
  expect((await removal.getByRp('999999')).map(({ rlast }) => rlast)).toEqual(['Sigma']);
  // This contact is added after the import under the temporary number that both jobs have had. It
  // must end up with Sigma's number at the office, not Lambert's.
  await database.save('Custcon', { rpidnumber: '999999', ccname: 'Of Sigma' });
  await sendChanges();
  const [sigmaJob] = await device.officeRows('Removal', { rlast: 'Sigma' });
  expect(await device.officeRows('Custcon', { ccname: 'Of Sigma' })).toMatchObject([{ rpidnumber: sigmaJob?.rnumber }]);
});

test('a new job that was deleted before it was sent comes back if the user answers that it was never sent', async () => {
  const backup = await enterWorkAndBackUp();
  // The job is deleted while it is still unsent, so the office has never had it and the backup is
  // its only source.
  await removal.deleteJob('999999');
  await sendChanges();
  mockAnswer(WERE_NOT_SENT);
  expect(await importBackup(backup)).toBeUndefined();
  await sendChanges();
  const [officeCounts] = await countWork();
  expect(officeCounts).toEqual([1, 1, 1]);
});

test('rows of a backup whose reply was lost replace no other rows that have the same row IDs on this phone', async () => {
  // Describes each job and contact as number and name, for example '999999 Sigma'. Only jobs have
  // the column `rlast`, which tells the two kinds of rows apart.
  const readNames = async () =>
    (await Promise.all([database.q({ table: 'Removal' }), database.q({ table: 'Custcon' })]))
      .flat()
      .map((row) => ('rlast' in row ? [row.rnumber, row.rlast] : [row.rpidnumber, row.ccname]).join(' '));
  await enterWorkAndBackUp();
  // The login page of a Wi-Fi replies in place of the office, so the changes stay pending.
  await device.simulateFault({ page: true });
  await sendChanges();
  // This backup is made after the failed sending, so its changes have already been tried once
  // without a proper reply.
  const backup = await createBackup();
  // The phone is emptied and gets other jobs. Their row IDs start at 1 again.
  await database.deleteData(true);
  // SQLite remembers the highest row ID of a table with AUTOINCREMENT here, even when the table is
  // empty. Without this, the new rows would get higher IDs and never collide with those in the
  // backup.
  await database.qp({ query: 'DELETE FROM sqlite_sequence' });
  for (const rpidnumber of ['R10251', 'R10272', 'R10102', JOB]) await device.send({ rpidnumber });
  const namesBefore = await readNames();
  mockAnswer(WERE_NOT_SENT);
  await importBackup(backup);
  // No job is named this time, unlike in `sendChanges`.
  await sync.sendPendingChanges({ silent: true, userDriven: true });
  const [{ rnumber: officeNumber } = {}] = await device.officeRows('Removal', { rlast: 'Sigma' });
  // One of the two new names is that of the job, the other that of its contact.
  const newNames = [`${officeNumber} Sigma`, `${officeNumber} Sigma`];
  // Both lists are sorted because only their content counts. A replaced row would be missing from
  // `namesBefore`, and a duplicate would make the list longer.
  expect((await readNames()).sort()).toEqual([...namesBefore, ...newNames].sort());
  expect(await device.pendingChanges()).toEqual([]);
});

test('a backup that is sent to the office keeps every character, even if a text contains HTML or entities', async () => {
  // Contains a tag, named entities and a numeric one, so that decoding or escaping at any step
  // would change the text.
  const chmessage = 'Take <b>both</b> &lt;sofas&gt; &amp; 50% &#37;';
  await database.save('Chat', { chsubject: 'Sofas', chmessage }, { bypass: true });
  await exportBackup('Sync', { username: 'JS', password: 'practice' });
  const [{ fidata } = {}] = await device.officeRows('File', { fitype: 'Backup' });
  // The backup is JSON with the user name as a key. The second element of that user's list holds
  // the messages.
  const [, messages] = JSON.parse(fidata!).JS;
  expect(messages).toContainEqual(expect.objectContaining({ chmessage }));
});

test('if the login page of a Wi-Fi replies in place of the office, the user reads that the export has failed', async () => {
  // The spy only records, and the real `alert` still runs.
  const alert = vi.spyOn(message, 'alert');
  // The fault is limited to requests of the type 'File', which is how the backup is uploaded.
  await device.simulateFault({ page: true, type: 'File' });
  await exportBackup('Sync', { username: 'JS', password: 'practice' });
  expect(alert.mock.calls).toMatchObject([[expect.any(String), { title: 'Export Failed' }]]);
});

test('an unsent e-mail from a backup is sent with its own attachment, not with a file that has the same row ID here', async () => {
  // Saves a PDF whose content is its own description, and returns its row ID.
  const addPdf = async (desc: string) =>
    (await file.save(file.create({ rp: JOB, desc, b64: btoa(desc), encoding: 'application/pdf' })))[0]!.tableID;
  const email = { type: 'Email', to: 'hartmann@example.org', number: JOB, subject: 'Your quotation' } as const;
  const attachids = [await addPdf('For Hartmann')];
  await addToOutbox(mail.wrapper({ ...email, action: 'Send', folder: 'sent', attachids }), { isAutomatic: true });
  const backup = await createBackup();
  // On the emptied phone, another file gets the row ID of the attachment.
  await database.deleteData(true);
  // With the numbering started again, the file for Castellan gets the row ID that the e-mail in
  // the backup gives for its attachment.
  await database.qp({ query: 'DELETE FROM sqlite_sequence' });
  await addPdf('For Castellan');
  // One request may not carry everything, so it is repeated until nothing is pending.
  while ((await device.pendingChanges()).length) await device.send({ fileSync: true });
  mockAnswer(WERE_NOT_SENT);
  await importBackup(backup);
  await sendAutomaticMessages();
  const [{ guid } = {}] = await device.officeRows('Chat', { chsubject: 'Your quotation' });
  // At the office, the e-mail and its attachment share a `guid`. Exactly one file may have it, the
  // one for Hartmann.
  expect(await device.officeRows('File', { guid: guid! })).toMatchObject([{ fidesc: 'For Hartmann' }]);
});

test('a photo that was deleted by mistake is back after an import, and still belongs to its item', async () => {
  // The photo refers to its item by row ID, but as text, so the number is converted once for
  // saving and comparing.
  const itemId = String(await addChair('u-1'));
  const photo = { rpidnumber: JOB, fitable: 'Remcost', fiitem: itemId, fidata: 'AAAA' };
  const [photoId] = await database.save('File', photo);
  await event.add({ type: 'Employee', brief: 'Login', level: '3' });
  await sendChanges();
  // The photo goes in a request of its own with `fileSync`, after the other changes.
  await device.send({ fileSync: true });
  const backup = await createBackup();
  await database.del('File', photoId!);
  await sendChanges();
  await device.send({ fileSync: true });
  // The mocked answer is still `NO_ANSWER`, which goes back. The photo can therefore return only
  // if the import doesn't depend on the question.
  await importBackup(backup);
  // The photo is looked up by its content, because the test doesn't require that it keeps its old
  // row ID.
  const restoredPhotos = (await database.q({ table: 'File' })).filter(({ fidata }) => fidata === 'AAAA');
  expect(restoredPhotos).toMatchObject([{ fiitem: itemId }]);
});
