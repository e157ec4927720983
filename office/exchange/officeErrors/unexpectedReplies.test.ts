import { expect, test, vi } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { addChair, JOB, readStoredJob, readStoredLine, startDeviceWithJobs } from '../testDevice';

/* What real offices answer that is not as agreed upon: none of it may cost anybody his work. */

const device = await startDeviceWithJobs(JOB);

const answer = (tables: object, times = 1) => device.simulateFault({ error: JSON.stringify(tables), times });

test('a photo keeps its picture here and in the office when the office names it without', async () => {
  const [tableID] = await database.save('File', { rpidnumber: JOB, fifilename: 'a.jpg', fidata: 'AAAA' });
  expect(await sync.sendRequest({ fileSync: true, silent: true }, 'withChanges')).toMatchObject({ outcome: 'done' });
  const [{ fiid = '' } = {}] = await device.officeRows('File', { fifilename: 'a.jpg' });
  for (const fidata of ['', null]) {
    await answer({ File: [{ fiid, rpidnumber: JOB, fidata }] });
    expect(await device.send({ rpidnumber: JOB })).toBe(true);
  }
  const [stored] = await database.q({ table: 'File', conditions: [{ name: 'fiid', op: 'key', val: fiid }] });
  expect(stored).toMatchObject({ tableID, fidata: 'AAAA' });
});

test('a file whose picture never came here keeps it in the office', async () => {
  const [{ fiid = '' } = {}] = await device.officeRows('File', { rpidnumber: JOB });
  const [before] = await device.officeRows('File', { fiid });
  const [own] = await database.q({ table: 'File', conditions: [{ name: 'fiid', op: 'key', val: fiid }] });
  await database.save('File', { tableID: own!.tableID, fidata: '' }, { bypass: true });
  await database.save('File', { tableID: own!.tableID, fidesc: 'Permit' });
  expect(await sync.sendRequest({ fileSync: true, silent: true }, 'withChanges')).toMatchObject({ outcome: 'done' });
  expect(await device.officeRows('File', { fiid })).toMatchObject([{ fidesc: 'Permit', fidata: before!.fidata }]);
});

test('a picture goes once, also to an office that does not keep what was written on it', async () => {
  const [{ fiid = '' } = {}] = await device.officeRows('File', { rpidnumber: JOB });
  const [own] = await database.q({ table: 'File', conditions: [{ name: 'fiid', op: 'key', val: fiid }] });
  await database.save('File', { tableID: own!.tableID, firef: 'Gate 4' });
  expect(await sync.sendRequest({ fileSync: true, silent: true }, 'withChanges')).toMatchObject({ outcome: 'done' });
  const [{ lastupdated } = {}] = await device.officeRows('File', { fiid });
  await answer({ File: [{ fiid, rpidnumber: JOB, firef: '', lastupdated }] });
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  expect(await device.pendingChanges()).toEqual([]);
});

test('work stays, and its user reads why, when the office answers with errors and nothing else', async () => {
  await addChair('u-1');
  await answer({ Tavu_Error: [{ Error: 'Deadlock: the rows were not saved.' }], Reminvent: [] }, 20);
  expect(await device.sendWithResult()).toMatchObject({
    outcome: 'refused',
    reason: expect.stringContaining('Deadlock'),
  });
  expect(await device.pendingChanges()).toHaveLength(1);
  await device.simulateFault({});
  expect(await sync.sendPendingChanges({ silent: true, userDriven: true, rp: JOB })).toMatchObject({ outcome: 'done' });
  expect(await device.officeRows('Reminvent', { rcunique: 'u-1' })).toHaveLength(1);
});

test('a new contact that the office has refused with errors alone goes as it was corrected', async () => {
  const [tableID] = await database.save('Custcon', { rpidnumber: JOB, ccname: 'Hale \u2714' });
  const { fetch } = globalThis;
  const strict = async (url: string, init?: RequestInit) => {
    const text = await new Response(init?.body).text();
    const reply = { Tavu_Error: [{ Error: 'This is no name.' }] };
    return text.includes('\u2714') ? Response.json(reply) : fetch(url, { ...init, body: text || undefined });
  };
  vi.stubGlobal('fetch', strict);
  expect(await device.sendWithResult()).toMatchObject({ outcome: 'refused' });
  await database.save('Custcon', { tableID, ccname: 'Hale' });
  expect(await device.send()).toBe(true);
  vi.unstubAllGlobals();
  expect(await device.officeRows('Custcon', { ccname: 'Hale' })).toHaveLength(1);
  expect(await device.pendingChanges()).toEqual([]);
});

test('new pieces stand once at an office that keeps whatever comes as new, though their answer was lost', async () => {
  const marks = ['u-1', 'u-2', 'u-3'];
  for (const mark of marks) await addChair(mark);
  await device.simulateFault({ lose: true });
  expect(await device.send()).toBe(false);
  await addChair('u-4');
  const { fetch } = globalThis;
  // To such an office, each is another one.
  const unknown = async (url: string, init?: RequestInit) => {
    const text = await new Response(init?.body).text();
    return fetch(url, { ...init, body: text.replace(/(?<=<Unique>)u-/g, 'again-') });
  };
  vi.stubGlobal('fetch', unknown);
  expect(await device.send()).toBe(true);
  vi.unstubAllGlobals();
  const there = (await device.officeRows('Reminvent')).flatMap(({ rcunique = '' }) =>
    /^(u|again)-/.test(rcunique) ? rcunique : [],
  );
  expect(there).toEqual([...marks, 'again-4']);
  expect(await device.pendingChanges()).toEqual([]);
});

test('a new contact whose answer was lost together with that of a piece stands once here, though the next message breaks off', async () => {
  await database.save('Custcon', { rpidnumber: JOB, ccname: 'Hale' });
  await addChair('u-1');
  for (const way of ['lose', 'down']) {
    await device.simulateFault({ [way]: true, about: 'Hale' });
    expect(await device.send()).toBe(false);
  }
  const conditions = [{ name: 'ccname', op: 'eq', val: 'Hale' }] as const;
  expect(await database.q({ table: 'Custcon', conditions })).toHaveLength(1);
});

test.each([
  [{ rcest: '4' }, { rcest: '6' }],
  [{ rcroom: 'Attic' }, { rcroom: 'Hall' }],
])('of a new piece whose answer was lost, %o is not said once more against %o', async (mine, theirs) => {
  const tableID = await addChair('u-1', { rcest: '1' });
  await database.save('Remcost', { tableID, ...mine });
  await device.simulateFault({ lose: true });
  expect(await device.send()).toBe(false);
  const [{ riid = '' } = {}] = await device.officeRows('Reminvent', { rcunique: 'u-1' });
  await device.editOfficeRows('Reminvent', { riid, ...theirs });
  expect(await sync.sendPendingChanges({ silent: true, userDriven: true })).toMatchObject({ outcome: 'done' });
  expect(await device.officeRows('Reminvent', { rcunique: 'u-1' })).toMatchObject([theirs]);
  expect(await readStoredLine(tableID)).toMatchObject(theirs);
});

test('an office that remarks on its rows has them', async () => {
  await addChair('u-2');
  await answer({ Tavu_Error: [{ Error: 'Late' }], Reminvent: [{ riid: '77001', rcunique: 'u-2' }] });
  expect(await device.sendWithResult()).toMatchObject({ outcome: 'done', reason: 'Late' });
  expect(await device.pendingChanges()).toEqual([]);
});

test('a charge that comes without its invoice is the one that is here', async () => {
  const charges = () => database.q({ table: 'Custinvd', conditions: [{ name: 'rpidnumber', op: 'key', val: JOB }] });
  const [first, ...others] = await charges();
  await answer({ Custinvd: [{ cidid: first!.cidid, rpidnumber: JOB, cidqty: '7' }] }, 2);
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  const now = await charges();
  expect(now).toHaveLength(1 + others.length);
  expect(now.find(({ cidid }) => cidid === first!.cidid)).toMatchObject({ ciinv: first!.ciinv, cidqty: '7' });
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
  expect(await readStoredJob('HAL-10234')).toBeTruthy();
  const conditions = [{ name: 'racode', op: 'eq', val: 'JobPiano' }] as const;
  expect(await database.q({ table: 'Rating', conditions })).toMatchObject([{ raid: '9901', raanswer: 'Yes' }]);
});

test('an entry of the office goes by its whole key, also when that ends in twelve digits', async () => {
  const ddid = '5d1a7c3e-9f02-4b6a-8c11-123456789012';
  const [tableID] = await database.save('Diary', { ddid, rpidnumber: JOB, dddesc: 'Survey' }, { bypass: true });
  await database.save('Diary', { tableID, ddcomment: 'Gate 4' });
  await database.save('Remcost', { rpidnumber: JOB, ddid, rctype: 'Labour', rcdesc: 'Jo Smith', rcact: '4' });
  await device.send();
  expect(await device.officeRows('Diary', { ddid })).toMatchObject([{ ddcomment: 'Gate 4' }]);
  expect(await device.officeRows('Remcost', { ddid })).toMatchObject([{ rcact: '4' }]);
});
