/*
 * These tests run one simulated device against a simulated office whose next replies are replaced,
 * lost or changed on the way. A test first makes a change on the device or reads what is stored,
 * then sets the fault, exchanges, and compares up to three places: the device's rows, its pending
 * changes and the office's rows. Faults come either from `simulateFault` or from a stub around
 * `fetch`, and must be set before the exchange they are meant for. The device is started once,
 * when the module loads.
 */
import { expect, test, vi } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { addChair, JOB, readStoredJob, readStoredLine, startDeviceWithJobs } from '../testDevice';

/*
 * Some offices don't reply as they should. For example, they leave out columns, or don't recognise rows that are sent
 * twice. Nobody may lose any work because of that.
 */

const device = await startDeviceWithJobs(JOB);

/** Replaces the next replies of the office with these rows. */
const mockReply = (rowsByTable: object, times = 1) =>
  device.simulateFault({ error: JSON.stringify(rowsByTable), times });

// The photo must reach the office first, because the mocked replies refer to it by the key `fiid`
// that the office's row has.
test('a photo keeps its image if the office sends its row back without one', async () => {
  const [photoId] = await database.save('File', { rpidnumber: JOB, fifilename: 'a.jpg', fidata: 'AAAA' });
  expect(await sync.sendRequest({ fileSync: true, silent: true }, 'withChanges')).toMatchObject({ outcome: 'done' });
  const [{ fiid = '' } = {}] = await device.officeRows('File', { fifilename: 'a.jpg' });
  // An empty string and null are both ways to send no image, so the reply is mocked once with
  // either value.
  for (const fidata of ['', null]) {
    await mockReply({ File: [{ fiid, rpidnumber: JOB, fidata }] });
    expect(await device.send({ rpidnumber: JOB })).toBe(true);
  }
  const [storedPhoto] = await database.q({ table: 'File', conditions: [{ name: 'fiid', op: 'key', val: fiid }] });
  // The same `tableID` shows that the replies were applied to the photo saved above and did not
  // create another row beside it.
  expect(storedPhoto).toMatchObject({ tableID: photoId, fidata: 'AAAA' });
});

test('a file whose content was never downloaded keeps it at the office when the user changes its description', async () => {
  const [{ fiid = '' } = {}] = await device.officeRows('File', { rpidnumber: JOB });
  // Read before anything changes, so that the content expected at the end is what the office
  // really had.
  const [officeFileBefore] = await device.officeRows('File', { fiid });
  const [storedFile] = await database.q({ table: 'File', conditions: [{ name: 'fiid', op: 'key', val: fiid }] });
  // Leaves the device with the file's row but without its content. The next save then changes
  // nothing but the description.
  await database.save('File', { tableID: storedFile!.tableID, fidata: '' }, { bypass: true });
  await database.save('File', { tableID: storedFile!.tableID, fidesc: 'Permit' });
  expect(await sync.sendRequest({ fileSync: true, silent: true }, 'withChanges')).toMatchObject({ outcome: 'done' });
  // The new description proves that the row was sent, and the old content proves that the empty
  // one on the device did not replace it.
  expect(await device.officeRows('File', { fiid })).toMatchObject([
    { fidesc: 'Permit', fidata: officeFileBefore!.fidata },
  ]);
});

test('a file is sent only once, even if the office does not store a text that the user has added to it', async () => {
  const [{ fiid = '' } = {}] = await device.officeRows('File', { rpidnumber: JOB });
  const [storedFile] = await database.q({ table: 'File', conditions: [{ name: 'fiid', op: 'key', val: fiid }] });
  await database.save('File', { tableID: storedFile!.tableID, firef: 'Gate 4' });
  expect(await sync.sendRequest({ fileSync: true, silent: true }, 'withChanges')).toMatchObject({ outcome: 'done' });
  // This must be read after the change has been sent. The mocked reply then has the same time as
  // the device's own change, and only the missing text differs.
  const [{ lastupdated } = {}] = await device.officeRows('File', { fiid });
  // The text is missing in the reply, although the row has the time of this device's change.
  await mockReply({ File: [{ fiid, rpidnumber: JOB, firef: '', lastupdated }] });
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  // If the device took the missing `firef` for an unsent change, the file would be pending again
  // after this exchange, and would be sent after every such reply.
  expect(await device.pendingChanges()).toEqual([]);
});

// The empty `Reminvent` list counts as no rows. That is the difference to a reply that has an
// error and a row, which counts as done.
test('if a reply contains an error and no rows, the changes stay pending, and the user reads the error', async () => {
  await addChair('u-1');
  // The reply is set for up to 20 requests, so that a repeated request in the same attempt meets
  // the same error and not a working office.
  await mockReply({ Tavu_Error: [{ Error: 'Deadlock: the rows were not saved.' }], Reminvent: [] }, 20);
  expect(await device.sendWithResult()).toMatchObject({
    outcome: 'refused',
    reason: expect.stringContaining('Deadlock'),
  });
  expect(await device.pendingChanges()).toHaveLength(1);
  // Ends the fault, although fewer than 20 replies may have been used. The chair is still pending
  // and can now be stored.
  await device.simulateFault({});
  expect(await sync.sendPendingChanges({ silent: true, userDriven: true, rp: JOB })).toMatchObject({ outcome: 'done' });
  expect(await device.officeRows('Reminvent', { rcunique: 'u-1' })).toHaveLength(1);
});

// The office here refuses requests as long as they contain the check mark of the first name. The
// second attempt can thus only succeed if the device sends the corrected name and no longer
// repeats the refused one.
test('a new contact that the office has refused is sent again as the user has corrected it', async () => {
  const [contactId] = await database.save('Custcon', { rpidnumber: JOB, ccname: 'Hale \u2714' });
  // Taken before the stub is installed. The stub calls this constant, and would call itself if it
  // used the global `fetch`.
  const { fetch } = globalThis;
  const fetchFromStrictOffice = async (url: string, init?: RequestInit) => {
    // Wrapping the body in a `Response` reads it as text whatever type it has. A stream could not
    // be read again afterwards, so the text is what gets passed on.
    const text = await new Response(init?.body).text();
    const errorReply = { Tavu_Error: [{ Error: 'This is no name.' }] };
    // A request without a body gives an empty text here. It has to become undefined again, because
    // `fetch` throws if a GET request has a body, even an empty one.
    return text.includes('\u2714') ? Response.json(errorReply) : fetch(url, { ...init, body: text || undefined });
  };
  vi.stubGlobal('fetch', fetchFromStrictOffice);
  expect(await device.sendWithResult()).toMatchObject({ outcome: 'refused' });
  // The same `tableID` corrects the refused row. Without it, this would be a second contact.
  await database.save('Custcon', { tableID: contactId, ccname: 'Hale' });
  // The strict office is still in place, so this also checks that the old name is in none of the
  // requests.
  expect(await device.send()).toBe(true);
  vi.unstubAllGlobals();
  expect(await device.officeRows('Custcon', { ccname: 'Hale' })).toHaveLength(1);
  expect(await device.pendingChanges()).toEqual([]);
});

test('new items whose reply was lost are not sent again, because an office may add them a second time', async () => {
  const clientIds = ['u-1', 'u-2', 'u-3'];
  for (const clientId of clientIds) await addChair(clientId);
  // The office stores the three items, but the device does not learn of it and has to find out in
  // the next exchange.
  await device.simulateFault({ lose: true });
  expect(await device.send()).toBe(false);
  // Added after the failed attempt, so this is the only item that the office does not have yet.
  await addChair('u-4');
  const { fetch } = globalThis;
  // From now on, "u-4" arrives as "again-4". So if "u-1" were sent again, the office would store another item.
  const fetchWithOtherIds = async (url: string, init?: RequestInit) => {
    const text = await new Response(init?.body).text();
    // The lookbehind limits the change to IDs directly after `<Unique>`, so "u-" elsewhere in the
    // request stays as it is.
    return fetch(url, { ...init, body: text.replace(/(?<=<Unique>)u-/g, 'again-') });
  };
  vi.stubGlobal('fetch', fetchWithOtherIds);
  expect(await device.send()).toBe(true);
  vi.unstubAllGlobals();
  // Keeps the IDs that these tests give to items, with either prefix, and drops the office's other
  // rows. A repeated "u-1" would show up as "again-1".
  const idsAtOffice = (await device.officeRows('Reminvent')).flatMap(({ rcunique = '' }) =>
    /^(u|again)-/.test(rcunique) ? rcunique : [],
  );
  expect(idsAtOffice).toEqual([...clientIds, 'again-4']);
  expect(await device.pendingChanges()).toEqual([]);
});

// The contact reaches the device a second time as a row of the office, while the device still has
// its own unconfirmed row. Both have to become one row, even though neither attempt is completed.
test('a new contact is not duplicated on the device if its reply is lost and the next request fails, too', async () => {
  await database.save('Custcon', { rpidnumber: JOB, ccname: 'Hale' });
  // Because of the item, the second attempt first receives the updates of the job, which contain the contact.
  await addChair('u-1');
  for (const fault of ['lose', 'down']) {
    // Gives `{ lose: true, about: 'Hale' }` in the first round and `{ down: true, about: 'Hale' }`
    // in the second.
    await device.simulateFault({ [fault]: true, about: 'Hale' });
    expect(await device.send()).toBe(false);
  }
  const conditions = [{ name: 'ccname', op: 'eq', val: 'Hale' }] as const;
  expect(await database.q({ table: 'Custcon', conditions })).toHaveLength(1);
});

// One case changes a number and the other a text. In the first, the item is created with the
// quantity 1, the user makes it 4, the reply is lost, and the office then makes it 6. The 6 must
// stay.
test.each([
  [{ rcest: '4' }, { rcest: '6' }],
  [{ rcroom: 'Attic' }, { rcroom: 'Hall' }],
])(
  'if the reply to a new item with %o was lost, the second attempt does not overwrite the later value %o of the office',
  async (userValue, officeValue) => {
    const itemId = await addChair('u-1', { rcest: '1' });
    await database.save('Remcost', { tableID: itemId, ...userValue });
    await device.simulateFault({ lose: true });
    expect(await device.send()).toBe(false);
    // The office's key has to be read at the office, because the reply that contained it was lost.
    const [{ riid = '' } = {}] = await device.officeRows('Reminvent', { rcunique: 'u-1' });
    await device.editOfficeRows('Reminvent', { riid, ...officeValue });
    expect(await sync.sendPendingChanges({ silent: true, userDriven: true })).toMatchObject({ outcome: 'done' });
    // Both sides are checked: the device must neither send its older value again nor keep it for
    // itself.
    expect(await device.officeRows('Reminvent', { rcunique: 'u-1' })).toMatchObject([officeValue]);
    expect(await readStoredLine(itemId)).toMatchObject(officeValue);
  },
);

test('if a reply contains rows besides an error, the office has stored the changes, and the error is only a remark', async () => {
  await addChair('u-2');
  // The row has the chair's `rcunique`, which lets the device recognise its own item in the reply.
  // This confirms the change despite the error.
  await mockReply({ Tavu_Error: [{ Error: 'Late' }], Reminvent: [{ riid: '77001', rcunique: 'u-2' }] });
  expect(await device.sendWithResult()).toMatchObject({ outcome: 'done', reason: 'Late' });
  expect(await device.pendingChanges()).toEqual([]);
});

// The mocked row has the charge's key and a new quantity, but no `ciinv`. The device has to find
// the stored charge by its key, and must not clear the invoice number.
test('a charge that the office sends without the number of its invoice updates the stored charge', async () => {
  const readCharges = () =>
    database.q({ table: 'Custinvd', conditions: [{ name: 'rpidnumber', op: 'key', val: JOB }] });
  const [changedCharge, ...otherCharges] = await readCharges();
  await mockReply({ Custinvd: [{ cidid: changedCharge!.cidid, rpidnumber: JOB, cidqty: '7' }] }, 2);
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  const chargesAfter = await readCharges();
  // One charge more would mean that the incomplete row was stored as a new one.
  expect(chargesAfter).toHaveLength(1 + otherCharges.length);
  expect(chargesAfter.find(({ cidid }) => cidid === changedCharge!.cidid)).toMatchObject({
    ciinv: changedCharge!.ciinv,
    cidqty: '7',
  });
});

test('a job whose number contains dashes is not mistaken for a day, and duplicate answers in it are merged', async () => {
  // Both rows share these columns, and so answer the same question of the same job. Only their
  // keys, values and dates differ.
  const answer = { rpidnumber: 'HAL-10234', ratype: 'JobChecklist', racode: 'JobPiano', ddid: '0' };
  await mockReply({
    Rating: [
      { ...answer, raid: '9901', raanswer: 'No', radateiso: '2026-12-01' },
      { ...answer, raid: '9902', raanswer: 'Yes', radateiso: '2026-12-02' },
    ],
  });
  await device.send();
  expect(await readStoredJob('HAL-10234')).toBeTruthy();
  // The older row stays, with the newer answer.
  const conditions = [{ name: 'racode', op: 'eq', val: 'JobPiano' }] as const;
  expect(await database.q({ table: 'Rating', conditions })).toMatchObject([{ raid: '9901', raanswer: 'Yes' }]);
});

test('the office’s key of a diary entry is sent completely, even if its end looks like a temporary ID of this app', async () => {
  // The last group consists of digits only. If the app cut them off or replaced them, the office
  // could not match the entry.
  const ddid = '5d1a7c3e-9f02-4b6a-8c11-123456789012';
  const [entryId] = await database.save('Diary', { ddid, rpidnumber: JOB, dddesc: 'Survey' }, { bypass: true });
  await database.save('Diary', { tableID: entryId, ddcomment: 'Gate 4' });
  // The item refers to the entry by the same key, so the key is tested both as a row's own key and
  // as a reference from another table.
  await database.save('Remcost', { rpidnumber: JOB, ddid, rctype: 'Labour', rcdesc: 'Jo Smith', rcact: '4' });
  await device.send();
  expect(await device.officeRows('Diary', { ddid })).toMatchObject([{ ddcomment: 'Gate 4' }]);
  expect(await device.officeRows('Remcost', { ddid })).toMatchObject([{ rcact: '4' }]);
});
