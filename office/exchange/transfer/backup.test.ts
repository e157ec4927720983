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

const device = await startDeviceWithJobs(JOB);
const confirm = vi.spyOn(message, 'confirm');
const answers = (answer: number) => confirm.mockReset().mockResolvedValue(answer);

const send = () => sync.sendPendingChanges({ silent: true, userDriven: true, rpidnumber: JOB });
const hours = { rpidnumber: JOB, rctype: 'Labour', rcdesc: 'Depot work', rcact: '8' };
const backUp = async () => new Blob((await writeBackup('JS', database.getDb())).parts).text();

/** Work that nobody has sent yet, and a backup of it. */
async function workAndBackUp(): Promise<{ text: string; job: number }> {
  await event.add({ type: 'Employee', brief: 'Login', level: '3' });
  await database.save('Remcost', { ...hours, rcunique: 'h-1' });
  const [job] = await database.save('Removal', { rnumber: '999999', rnum: '999999', rlast: 'Sigma' });
  await database.save('Custcon', { rpidnumber: '999999', ccname: 'Sigma' });
  return { text: await backUp(), job: job! };
}

const counts = async () => {
  const there = [
    await device.officeRows('Remcost', { rcdesc: 'Depot work' }),
    await device.officeRows('Removal', { rlast: 'Sigma' }),
    await device.officeRows('Custcon', { ccname: 'Sigma' }),
  ];
  const tables = [
    ['Remcost', 'rcdesc', 'Depot work'],
    ['Removal', 'rlast', 'Sigma'],
    ['Custcon', 'ccname', 'Sigma'],
  ] as const;
  const here = tables.map(([table, name, val]) =>
    database.q({ table, conditions: [{ name: name as never, op: 'eq', val }] }),
  );
  return [there.map(({ length }) => length), (await Promise.all(here)).map(({ length }) => length)];
};

beforeEach(() => void answers(0));

test('a backup brings nothing a second time to the phone that it was made on, and asks nothing', async () => {
  // Whole, with a survey and goods: of these, the job's figures follow once it was sent.
  await database.saveAll(createJobRows({ rnumber: '999998', rlast: 'Omega' }, 'JS'));
  await addChair('c-1', { rpidnumber: '999998', rcest: '2', rccubetot: '1.5' });
  const { text } = await workAndBackUp();
  await send();
  for (let round = 0; round < 2; round++) {
    expect(await importBackup(text)).toBeUndefined();
    await send();
  }
  expect(confirm).not.toHaveBeenCalled();
  expect(await device.officeRows('Removal', { rlast: 'Omega' })).toHaveLength(1);
  expect(await counts()).toEqual([
    [1, 1, 1],
    [1, 1, 1],
  ]);
});

test('a new job that the office has filled with its own zeros is known to be sent', async () => {
  const { text } = await workAndBackUp();
  await send();
  const [{ rnumber = '' } = {}] = await device.officeRows('Removal', { rlast: 'Sigma' });
  await device.editOfficeRows('Removal', { rnumber, rinsval: '0.00' });
  expect(await device.send({ rpidnumber: rnumber })).toBe(true);
  expect(await removal.getByRp(rnumber)).toMatchObject([{ rinsval: '0.00' }]);
  expect(await importBackup(text)).toBeUndefined();
  expect(confirm).not.toHaveBeenCalled();
});

test.each([
  ['sent since', 1, [1, 1, 1]],
  ['not sent', 2, [1, 1, 1]],
])('an empty phone asks whether the work of a backup was %s', async (state, answer, expected) => {
  const { text } = await workAndBackUp();
  if (state === 'sent since') await send();
  await database.deleteData(true);
  answers(answer);
  expect(await importBackup(text)).toBeUndefined();
  await send();
  expect(confirm).toHaveBeenCalledOnce();
  expect((await counts())[0]).toEqual(expected);
});

test("a new job of another phone's backup keeps its own work beside the one that had its number here", async () => {
  const { text } = await workAndBackUp();
  await database.deleteData(true);
  await database.save('Removal', { rnumber: '999999', rnum: '999999', rlast: 'Lambert' });
  await send();
  answers(2);
  expect(await importBackup(text)).toBeUndefined();
  expect((await removal.getByRp('999999')).map(({ rlast }) => rlast)).toEqual(['Sigma']);
  await database.save('Custcon', { rpidnumber: '999999', ccname: 'Of Sigma' });
  await send();
  const [job] = await device.officeRows('Removal', { rlast: 'Sigma' });
  expect(await device.officeRows('Custcon', { ccname: 'Of Sigma' })).toMatchObject([{ rpidnumber: job?.rnumber }]);
});

test('a job that was thrown away comes back if its user says that it was never sent', async () => {
  const { text } = await workAndBackUp();
  await removal.deleteJob('999999');
  await send();
  answers(2);
  expect(await importBackup(text)).toBeUndefined();
  await send();
  expect((await counts())[0]).toEqual([1, 1, 1]);
});

test('what was sent without an answer becomes nobody else on a phone that has other jobs', async () => {
  const names = async () =>
    (await Promise.all([database.q({ table: 'Removal' }), database.q({ table: 'Custcon' })]))
      .flat()
      .map((row) => ('rlast' in row ? [row.rnumber, row.rlast] : [row.rpidnumber, row.ccname]).join(' '));
  await workAndBackUp();
  await device.simulateFault({ page: true });
  await send();
  const text = await backUp();
  await database.deleteData(true);
  await database.qp({ query: 'DELETE FROM sqlite_sequence' });
  for (const rpidnumber of ['R10251', 'R10272', 'R10102', JOB]) await device.send({ rpidnumber });
  const before = await names();
  answers(2);
  await importBackup(text);
  await sync.sendPendingChanges({ silent: true, userDriven: true });
  const [{ rnumber } = {}] = await device.officeRows('Removal', { rlast: 'Sigma' });
  expect((await names()).sort()).toEqual([...before, `${rnumber} Sigma`, `${rnumber} Sigma`].sort());
  expect(await device.pendingChanges()).toEqual([]);
});

test('a backup says at the office what the phone says, also where a text holds marks of its own', async () => {
  const chmessage = 'Take <b>both</b> &lt;sofas&gt; &amp; 50% &#37;';
  await database.save('Chat', { chsubject: 'Sofas', chmessage }, { bypass: true });
  await exportBackup('Sync', { username: 'JS', password: 'practice' });
  const [{ fidata } = {}] = await device.officeRows('File', { fitype: 'Backup' });
  const [, messages] = JSON.parse(fidata!).JS;
  expect(messages).toContainEqual(expect.objectContaining({ chmessage }));
});

test('a backup that a hotel has answered in place of the office is not called exported', async () => {
  const alert = vi.spyOn(message, 'alert');
  await device.simulateFault({ page: true, type: 'File' });
  await exportBackup('Sync', { username: 'JS', password: 'practice' });
  expect(alert.mock.calls).toMatchObject([[expect.any(String), { title: 'Export Failed' }]]);
});

test('a message that waits goes with its own paper from another phone, too', async () => {
  const paper = async (desc: string) =>
    (await file.save(file.create({ rp: JOB, desc, b64: btoa(desc), encoding: 'application/pdf' })))[0]!.tableID;
  const letter = { type: 'Email', to: 'hartmann@example.org', number: JOB, subject: 'Your quotation' } as const;
  const attachids = [await paper('For Hartmann')];
  await addToOutbox(mail.wrapper({ ...letter, action: 'Send', folder: 'sent', attachids }), { isAutomatic: true });
  const text = await backUp();
  await database.deleteData(true);
  await database.qp({ query: 'DELETE FROM sqlite_sequence' });
  await paper('For Castellan');
  while ((await device.pendingChanges()).length) await device.send({ fileSync: true });
  answers(2);
  await importBackup(text);
  await sendAutomaticMessages();
  const [{ guid } = {}] = await device.officeRows('Chat', { chsubject: 'Your quotation' });
  expect(await device.officeRows('File', { guid: guid! })).toMatchObject([{ fidesc: 'For Hartmann' }]);
});

test('a photo that was deleted by mistake comes back to its piece', async () => {
  const fiitem = String(await addChair('u-1'));
  const [photo] = await database.save('File', { rpidnumber: JOB, fitable: 'Remcost', fiitem, fidata: 'AAAA' });
  await event.add({ type: 'Employee', brief: 'Login', level: '3' });
  await send();
  await device.send({ fileSync: true });
  const text = await backUp();
  await database.del('File', photo!);
  await send();
  await device.send({ fileSync: true });
  await importBackup(text);
  expect((await database.q({ table: 'File' })).filter(({ fidata }) => fidata === 'AAAA')).toMatchObject([{ fiitem }]);
});
