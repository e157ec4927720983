import { describe, expect, test } from 'vitest';
import { type SyncResult, sync, syncWorker } from '#core/sync/sync';
import { database } from '#database/database';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import { addChair, JOB, readStoredJob, readStoredLine, startDeviceWithJobs, withSetting } from '../testDevice';

const device = await startDeviceWithJobs(JOB);

const linesOf = async (rcunique: string) => (await remcost.getByRp(JOB)).filter((line) => line.rcunique === rcunique);

describe('what was entered reaches the office once', () => {
  test.each([
    { lose: true },
    { cut: true },
    { page: true },
    ...['{}', '[]', '{"Removal":[]}', 'True North Hotel: please log in'].map((error) => ({ error, about: 'u-1' })),
    { error: 'error: no response received from the web service.' },
    { error: 'FALSE The database is closed.', times: 2 },
    { status: 500 },
    { down: true },
  ])('after %o', async (mischief) => {
    const id = await addChair('u-1');
    const { tableID } = await readStoredJob(JOB);
    await database.save('Removal', { tableID, rfadd1: '9 Quay' });
    await device.simulateFault(mischief);
    expect(await device.send()).toBe(false);
    expect(await device.pendingChanges()).toHaveLength(2);

    expect(await device.send()).toBe(true);
    expect(await device.pendingChanges()).toEqual([]);
    const [line, ...others] = await device.officeRows('Reminvent', { rcunique: 'u-1' });
    expect(others).toEqual([]);
    expect((await readStoredLine(id))?.riid).toBe(line?.riid);
    expect(await device.officeRows('Removal', { rfadd1: '9 Quay' })).toMatchObject([
      { rnumber: JOB, rlast: 'Hartmann' },
    ]);
  });

  test('what is edited or deleted while it is on its way follows with the next request', async () => {
    const [edited, deleted] = [await addChair('u-3'), await addChair('u-4')];
    device.beforeNextReply(async () => {
      await database.save('Remcost', { tableID: edited, rcdesc: 'Armchair' });
      await database.del('Remcost', deleted);
    });
    expect(await device.send()).toBe(true);
    expect(await readStoredLine(edited)).toMatchObject({ rcdesc: 'Armchair', riid: expect.stringMatching(/\d/) });
    const [line] = await device.officeRows('Reminvent', { rcunique: 'u-4' });
    const deletion = (await device.pendingChanges()).find(({ sstatus }) => sstatus === 'D');
    expect(JSON.parse(deletion!.sdata)).toMatchObject({ riid: line!.riid });

    await device.send();
    expect(await device.officeRows('Reminvent', { rcunique: 'u-3' })).toMatchObject([{ rcdesc: 'Armchair' }]);
    expect(await device.officeRows('Reminvent', { rcunique: 'u-4' })).toEqual([]);
    expect(await device.pendingChanges()).toEqual([]);
  });
});

test('what is entered while a joined line is on its way is not taken for it, though its job is taken off meanwhile', async () => {
  expect(await device.send({ rpidnumber: 'R10260' })).toBe(true);
  const line = { rpidnumber: JOB, rctype: 'Labour', inid: 'AB', ddid: '3001', rcdateiso: '2026-05-12' };
  await database.save('Remcost', { ...line, rcstart: '08:00', rcunique: 'h-1' });
  await device.editOfficeRows('Remcost', { ...line, rcid: '80100' });
  expect(await device.send({ rpidnumber: JOB, receiveOnly: true })).toBe(true);
  const { tableID } = await readStoredJob('R10260');
  const meanwhile = async () => {
    await removal.deleteJob(JOB);
    await database.save('Removal', { tableID, rsmspecial: 'Ring twice' });
  };
  // The news come first.
  device.beforeNextReply(async () => device.beforeNextReply(meanwhile));
  await device.send();
  expect(await device.officeRows('Remcost', { rcid: '80100' })).toMatchObject([{ rcstart: '08:00' }]);
  expect(await device.pendingChanges()).toMatchObject([{ stable: 'Removal', sfk: 'R10260' }]);
});

test('a new row that is here no more holds up nothing', async () => {
  await database.del('Remcost', await addChair('u-1'), { bypass: true });
  await device.simulateFault({ error: '{}' });
  expect(await device.send()).toBe(true);
  expect(await device.pendingChanges()).toEqual([]);
});

test('a line whose answer was lost comes back as itself, and once deleted it stays away', async () => {
  const [kept, deleted] = [await addChair('u-1'), await addChair('u-2')];
  await device.simulateFault({ lose: true });
  await device.send();
  await database.del('Remcost', deleted);
  const [{ riid } = {}] = await device.officeRows('Reminvent', { rcunique: 'u-1' });
  await device.editOfficeRows('Reminvent', { riid: riid!, rcroom: 'Study' });
  await database.save('Remcost', { tableID: kept, rcdesc: 'Armchair' });
  await device.send({ rpidnumber: JOB, receiveOnly: true });
  const line = { riid, rcroom: 'Study', rcdesc: 'Armchair' };
  expect(await linesOf('u-1')).toMatchObject([{ tableID: kept, ...line }]);
  expect(await linesOf('u-2')).toEqual([]);
  await device.send();
  expect(await device.officeRows('Reminvent', { rcunique: 'u-1' })).toMatchObject([line]);
  expect(await device.officeRows('Reminvent', { rcunique: 'u-2' })).toEqual([]);
});

test('a row without a mark of its own stays one, and loses no edit, while its answer is missing', async () => {
  const contact = { rpidnumber: JOB, ccname: 'Neighbour', ccmobile: '07700 900999' };
  const [tableID] = await database.save('Custcon', contact);
  await device.simulateFault({ lose: true });
  await device.send();
  await database.save('Custcon', { tableID, ccname: 'Moreau' });
  await device.send({ rpidnumber: JOB, receiveOnly: true });
  expect(await sync.sendPendingChanges({ silent: true, userDriven: true })).toMatchObject({ outcome: 'done' });
  expect(await device.pendingChanges()).toEqual([]);
  const here = (await database.q({ table: 'Custcon' })).filter(({ ccmobile }) => ccmobile === contact.ccmobile);
  const [there, ...others] = await device.officeRows('Custcon', { ccmobile: contact.ccmobile });
  expect(here).toMatchObject([{ tableID, ccid: there?.ccid, ccname: 'Moreau' }]);
  expect([there?.ccname, others]).toEqual(['Moreau', []]);
});

test('what was made and deleted on one device takes nothing from another one of the same user', async () => {
  const other = device.simulateDevice('JS');
  const line = await addChair('u-3');
  const [contact] = await database.save('Custcon', { rpidnumber: JOB });
  await other.sync([], {
    Inventory: [{ tableID: line, rpidnumber: JOB, rcinvent: 'Y', rcdesc: 'Lamp', rcunique: 'u-4' }],
    Custcon: [{ tableID: contact, rpidnumber: JOB, ccname: 'Neighbour' }],
  });
  await database.del('Remcost', line);
  await database.del('Custcon', contact);
  await device.send();
  expect(await device.officeRows('Reminvent', { rcunique: 'u-4' })).toHaveLength(1);
  expect(await device.officeRows('Custcon', { ccname: 'Neighbour' })).toHaveLength(1);
});

test('an answer takes nothing away from lines that share a blank key', async () => {
  await database.save('Remcost', [{ rpidnumber: JOB, rcid: '0', rcdesc: 'Labour' }], { bypass: true });
  const tableID = await addChair('u-6');
  const count = await database.recordCount('Remcost');
  await device.simulateFault({ error: JSON.stringify({ Reminvent: [{ tableID, riid: '80001', rcid: '0' }] }) });
  expect(await device.send()).toBe(true);
  expect(await database.recordCount('Remcost')).toBe(count);
});

test('a device that only sends learns the keys of what it sent, and leaves the news for later', async () => {
  const { rfadd1, rsynctoken } = await readStoredJob(JOB);
  const id = await addChair('u-7');
  await device.editOfficeRows('Removal', { rnumber: JOB, rfadd1: 'Theirs' });
  await withSetting('BackgroundSyncMode', 'Send', () => syncWorker('ChatSync', 'now'));
  const [line] = await device.officeRows('Reminvent', { rcunique: 'u-7' });
  expect(line?.riid).toMatch(/\d/);
  expect(await readStoredLine(id)).toMatchObject({ riid: line?.riid });
  expect(await readStoredJob(JOB)).toMatchObject({ rfadd1, rsynctoken });
});

test('a large send goes in bursts, and says that more waits', async () => {
  const names = ['One', 'Two', 'Three', 'Four', 'Five'];
  for (const ccname of names) await database.save('Custcon', { rpidnumber: JOB, ccname });
  const sent: number[] = [];
  await withSetting('SyncBurstCount', '3', async () => {
    let answer: SyncResult;
    do {
      answer = await device.sendWithResult();
      sent.push(answer.sent);
    } while (answer.needsAnotherRequest);
  });
  expect(sent).toEqual([3, 2]);
  const stored = (await device.officeRows('Custcon')).map(({ ccname }) => ccname!);
  expect(stored.filter((name) => names.includes(name))).toEqual(names);

  for (const ccname of names) await database.save('Custcon', { rpidnumber: JOB, ccname: `${ccname} more` });
  await withSetting('SyncBurstCount', '0', async () =>
    expect(await device.sendWithResult()).toMatchObject({ sent: 5, needsAnotherRequest: false }),
  );
});

test('neither the log nor the events tell a password or what was sent', async () => {
  const lines: string[] = [];
  database.setLogFunction((line) => lines.push(line));
  await addChair('u-9', { rcdesc: 'Secret safe' });
  for (const mischief of [{ down: true }, { status: 500 }, { cut: true }]) {
    await device.simulateFault(mischief);
    await device.send();
  }
  database.setLogFunction();
  const told = JSON.stringify([lines, await database.q({ table: 'Event' })]);
  expect(told).toContain('Sync failed');
  expect(told).toContain('Request failed (the office answered with status 500 - ');
  for (const secret of ['practice', 'Secret safe', 'b=']) expect(told).not.toContain(secret);
});
