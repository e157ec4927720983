import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { plainDates } from '#values/time/dates';
import { startTestOffice } from './testOffice';

// Many tests of the app rely on the replies of the practice office. JS and KB are the staff codes of two users.

let office: Awaited<ReturnType<typeof startTestOffice>>;
beforeEach(async () => {
  office = await startTestOffice();
});
afterEach(() => {
  vi.useRealTimers();
  office.close();
});

const jobSync = [{ Type: 'JobSync' }];
const startedByUser = { userDriven: 'Yes' };
const getDay = (daysFromToday: number) => plainDates.toIso(plainDates.daysFromNow(daysFromToday));
const sendRows = (records: object, name = 'JS') =>
  office.simulateDevice(name).sync(jobSync, records as never, startedByUser);

describe('login', () => {
  test.each([
    ['JS', 'practice', 'TRUE'],
    ['jo.smith@lantern-removals.example', 'practice', 'TRUE'],
    ['JS', 'Practice', expect.stringMatching(/^FALSE/)],
    ['JS', '', expect.stringMatching(/^FALSE/)],
    ['XY', 'practice', expect.stringMatching(/^FALSE/)],
    ['tqadmin', 'practice', expect.stringMatching(/^FALSE/)],
  ])('the user "%s" with the password "%s"', async (name, password, expectedReply) => {
    expect(await office.simulateDevice(name, password).login()).toEqual(expectedReply);
  });

  test('without a valid login, a device can’t read or store anything, but can check whether the office is there', async () => {
    const stranger = office.simulateDevice('JS', '');
    expect(await stranger.send([{ Type: 'CodeSync', LastSync: '', CodeAll: 'true' }])).toMatch(/^FALSE/);
    expect(await stranger.send([], { Custcon: [{ ccname: 'Stranger' }] })).toMatch(/^FALSE/);
    expect(JSON.stringify(await office.officeRows('Custcon'))).not.toContain('Stranger');
    expect(await stranger.send([{ Type: 'Connect' }])).toBe('TRUE');
  });

  test('after a change of the password, only the new one is valid, but the running action can still be ended', async () => {
    const device = office.simulateDevice('KB');
    const action = { syncID: 'one' };
    const change = { Type: 'ChangePassword', OldPassword: 'practice', NewPassword: 'new', LastSync: '1' };
    expect(await device.sync([{ ...change, OldPassword: 'wrong' }])).toMatchObject({ Event: [{ etype: 'false' }] });
    expect(await device.sync([change], {}, action)).toEqual({ Event: [{ etype: 'true' }] });
    expect(await device.send([{ Type: 'FinaliseSync' }], {}, action)).toBe('TRUE');
    expect(await device.login()).toMatch(/^FALSE/);
    expect(await office.simulateDevice('KB', 'new').login()).toBe('TRUE');
  });
});

describe('what a new device receives', () => {
  test('all codes, and the settings with the values that this user has chosen', async () => {
    const device = office.simulateDevice('JS');
    const codes = await device.sync([{ Type: 'CodeSync', LastSync: '', CodeAll: 'true' }]);
    expect(codes.Language!.length).toBeGreaterThan(50);
    expect(codes.GetFile![0]!.FileName).toMatch(/^Logo/);
    const volumeSetting = codes.Code!.find(({ ccode }) => ccode === 'UserVolume')!;

    await sendRows({ Code: [{ tableID: 7, ...volumeSetting, cvalue: 'Feet', csyncstatus: 'M' }] });
    const receiveVolumeSetting = async (name: string, options = {}) => {
      const { Code } = await office.simulateDevice(name).sync([{ LastSync: '-1', ...options, Type: 'UserSync' }]);
      return Code!.find(({ rowid }) => rowid === volumeSetting.rowid)?.cvalue;
    };
    expect([await receiveVolumeSetting('JS'), await receiveVolumeSetting('KB')]).toEqual(['Feet', '']);
    expect(await receiveVolumeSetting('JS', { ResetDefaults: 'Y' })).toBe('');
  });

  test('the diary entries of the requested days with their jobs, and the news', async () => {
    const { Diary, Removal, Reminvent } = await office
      .simulateDevice('JS')
      .sync([{ Type: 'JobSync', DateFrom: getDay(-1), DateTo: getDay(3) }]);
    const today = Diary!.filter((row) => row.dddateiso === plainDates.toIso() && row.ddtype !== 'News');
    expect(today.map(({ ddtime, dddesc }) => `${ddtime} ${dddesc}`).slice(0, 3)).toEqual([
      '08:00 Pack and uplift',
      '13:30 Survey',
      '16:00 Vehicle check',
    ]);
    expect(Removal!.map(({ rlast }) => rlast)).toEqual(expect.arrayContaining(['Hartmann', 'Okafor', 'de Vries']));
    expect(Diary!.some(({ ddcomment }) => ddcomment === 'New crates in the depot')).toBe(true);
    expect(Reminvent!.some(({ rcactuals }) => rcactuals === 'A')).toBe(true);
  });

  test('a job by its number, also without the letter, or the message that it wasn’t found', async () => {
    const device = office.simulateDevice('KB');
    const reply = await device.sync([{ Type: 'JobSync', JobNumber: '10102', LastSync: '1' }]);
    expect(reply.Removal).toMatchObject([{ rnumber: 'R10102', rlast: 'Castellan' }]);
    expect(await device.send([{ Type: 'JobSync', JobNumber: 'R1', LastSync: '1' }])).toBe(
      'FALSE Job R1 was not found.',
    );
  });
});

describe('what a device sends', () => {
  const chair = { rpidnumber: 'R10251', rctype: 'Furniture', rcinvent: 'Y', rcsyncstatus: 'A', rcdesc: 'Chair' };
  const neighbour = { rpidnumber: 'R10251', cctype: 'Neighbour', ccname: 'Mr Hale', ccsyncstatus: 'A' };
  const countRows = async (table: string, column: string, value: string) =>
    (await office.officeRows(table)).filter((row) => row[column] === value).length;

  test('an item that is sent again because the reply got lost is stored once', async () => {
    const records = { Inventory: [{ tableID: 12, ...chair, rcunique: 'u-1' }] };
    const [firstReply] = (await sendRows(records)).Reminvent!;
    const [secondReply] = (await sendRows(records)).Reminvent!;
    expect(firstReply).toMatchObject({ tableID: '12', rpidnumber: 'R10251', riid: expect.stringMatching(/^\d+$/) });
    expect(secondReply!.riid).toBe(firstReply!.riid);
    expect(await countRows('Reminvent', 'rcunique', 'u-1')).toBe(1);
  });

  test('an item that is sent again keeps the changes of colleagues, and can be deleted without its key', async () => {
    const newItem = { tableID: 12, ...chair, rcunique: 'u-1', rcroom: 'Hall' };
    const { riid } = (await sendRows({ Inventory: [newItem] })).Reminvent![0]!;
    await office.post('Reminvent.json', { riid, rcroom: 'Study' });
    const [secondReply] = (await sendRows({ Inventory: [{ ...newItem, rcdesc: 'Chair, red' }] })).Reminvent!;
    expect(secondReply).toMatchObject({ riid, rcroom: 'Study', rcdesc: 'Chair, red' });
    const deletion = { tableID: 12, riid: '', rcinvent: 'Y', rcunique: 'u-1', rpidnumber: 'R10251', rcsyncstatus: 'D' };
    await sendRows({ Inventory: [deletion] });
    expect(await countRows('Reminvent', 'riid', riid!)).toBe(0);
  });

  test('two equal rows without a client ID stay two, even if they are sent again', async () => {
    const records = {
      Custcon: [
        { tableID: 3, ...neighbour },
        { tableID: 4, ...neighbour },
      ],
    };
    await sendRows(records);
    await sendRows(records);
    // The third Mr Hale is part of the original data.
    expect(await countRows('Custcon', 'ccname', 'Mr Hale')).toBe(3);
    const caretaker = {
      rpidnumber: 'R10251',
      cctype: 'Caretaker',
      ccname: 'Ms Ford',
      ccadd1: '9 Quay',
      ccsyncstatus: 'A',
    };
    await sendRows({ Custcon: [{ tableID: 3, ...caretaker }] });
    expect(await countRows('Custcon', 'ccadd1', '9 Quay')).toBe(1);
    expect(await countRows('Custcon', 'ccname', 'Mr Hale')).toBe(3);
  });

  test('a new job gets the office’s number, and so does everything that belongs to it', async () => {
    const createJob = (tableID: number, rlast: string) => ({
      tableID,
      rnumber: '999999',
      rnum: '999999',
      rsyncstatus: 'A',
      rlast,
      rfadd1: `Home of ${rlast}`,
    });
    const reply = await sendRows({
      Custcon: [{ tableID: 1, ...neighbour, rpidnumber: '999999' }],
      Removal: [createJob(5, 'Moreau')],
    });
    const { rnumber } = reply.Removal![0]!;
    expect(reply.Removal).toMatchObject([
      { tableID: '5', rnumber: expect.stringMatching(/^R\d{5}$/), rlast: 'Moreau' },
    ]);
    expect(reply.Custcon).toMatchObject([{ tableID: '1', rpidnumber: rnumber }]);

    const laterReply = await sendRows({ Inventory: [{ tableID: 8, ...chair, rpidnumber: '999999', rcunique: 'u-2' }] });
    expect(laterReply.Reminvent![0]!.rpidnumber).toBe(rnumber);
    expect((await sendRows({ Removal: [createJob(5, 'Moreau')] })).Removal![0]!.rnumber).toBe(rnumber);
    // The same temporary number may also belong to another job of this user, or to a job of a colleague.
    const [secondJob] = (await sendRows({ Removal: [createJob(6, 'Petit')] })).Removal!;
    const [jobOfColleague] = (await sendRows({ Removal: [createJob(5, 'Moreau')] }, 'KB')).Removal!;
    expect(new Set([rnumber, secondJob!.rnumber, jobOfColleague!.rnumber]).size).toBe(3);
  });

  test('answers for a day are stored under its date, but the reply names no job for them', async () => {
    const today = plainDates.toIso();
    const dayAnswer = { tableID: 1, rpidnumber: today, racode: 'DayFuel', rasyncstatus: 'A' };
    const { Rating } = await sendRows({ Rating: [dayAnswer] });
    expect(Rating![0]).not.toHaveProperty('rpidnumber');
    expect((await office.officeRows('Rating'))[0]).toMatchObject({ rpidnumber: today, racode: 'DayFuel' });
  });

  test('a change of some columns keeps the others, and colleagues receive it as an update', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 });
    const syncToken = plainDates.toToken();
    vi.setSystemTime(Date.now() + 600_000);
    const change = { tableID: 2, rnumber: 'R10234', rfadd1: '14 Mill Lane', rsyncstatus: 'M' };
    expect((await sendRows({ Removal: [change] })).Removal).toMatchObject([
      { rfadd1: '14 Mill Lane', rlast: 'Hartmann' },
    ]);
    const updates = await office.simulateDevice('KB').sync([
      { Rpid: 'R10234', LastSync: syncToken },
      { Rpid: 'R10260', LastSync: syncToken },
    ]);
    expect(updates).toEqual({ Removal: [expect.objectContaining({ rfadd1: '14 Mill Lane' })] });
    expect(updates.Removal![0]).not.toHaveProperty('tableID');
  });

  test('colleagues learn that an item was deleted, and the change of a colleague restores it', async () => {
    const [item] = (await office.officeRows('Reminvent')).filter(({ rpidnumber }) => rpidnumber === 'R10234');
    const keys = { riid: item!.riid!, rcid: item!.rcid!, rcinvent: 'Y', rpidnumber: 'R10234' };
    const deletion = { Inventory: [{ tableID: 9, ...keys, rcsyncstatus: 'D' }] };
    await sendRows(deletion);
    await sendRows(deletion);
    expect(await countRows('Reminvent', 'riid', keys.riid)).toBe(0);
    const job = await office.simulateDevice('KB').sync([{ Type: 'JobSync', Rpid: 'R10234', LastSync: '1' }]);
    expect(job.Reminvent).toContainEqual({ riid: keys.riid, rcid: keys.rcid, rcinvent: 'Y', rcsyncstatus: 'D' });
    await sendRows({ Inventory: [{ ...item, tableID: 4, rcdesc: 'Sofa, blue', rcsyncstatus: 'M' }] }, 'KB');
    expect(await countRows('Reminvent', 'rcdesc', 'Sofa, blue')).toBe(1);
  });

  test('the reply to a file contains its key, but not its data', async () => {
    const photo = { tableID: 21, rpidnumber: 'R10234', fifilename: 'a.jpg', fidata: 'AAAA', fisyncstatus: 'A' };
    const { File } = await office.simulateDevice('JS').sync([{ Type: 'FileSync', LastSync: '' }], { File: [photo] });
    expect(File).toEqual([{ tableID: '21', fiid: expect.any(String) }]);
  });

  test('a charge without a price gets its price from the office', async () => {
    const [chargeWithoutPrice] = (await office.officeRows('Custinvd')).filter(({ cidrate }) => !cidrate);
    const header = { userDriven: 'Yes', refreshCharges: 'Yes' };
    const records = { Custinvd: [{ tableID: 1, ...chargeWithoutPrice, cidsyncstatus: 'M' }] };
    const { Custinvd } = await office.simulateDevice('JS').sync(jobSync, records, header);
    expect(Custinvd).toMatchObject([{ cidrate: '45.60', cidratetax: '7.60', cidvalue: '91.20', cidtax: '15.20' }]);
  });
});

test('a message from the office arrives only at its receiver, whose other devices learn that it was read', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 });
  const receiveNewMessages = [{ Type: 'ChatSync', LastSync: plainDates.toToken() }];
  vi.setSystemTime(Date.now() + 600_000);
  await office.post('Chat.json', { chfolder: 'inbox', chto: 'JS', chsubject: 'Bring the ladder', chread: 'N' });
  const { Chat } = await office.simulateDevice('JS').sync(receiveNewMessages);
  expect(Chat).toMatchObject([{ chsubject: 'Bring the ladder' }]);
  expect(await office.simulateDevice('KB').send(receiveNewMessages)).toBe('TRUE');
  await sendRows({ Chat: [{ tableID: 1, ...Chat![0], chread: 'Y', chsyncstatus: 'M' }] });
  expect((await office.simulateDevice('JS').sync(receiveNewMessages)).Chat).toMatchObject([
    { mid: Chat![0]!.mid, chread: 'Y' },
  ]);
  expect((await office.simulateDevice('JS').sync([{ Type: 'ChatSync', LastSync: '' }])).Chat!.length).toBe(4);
});

test('a message to a colleague arrives in their inbox once, even if it is sent twice', async () => {
  const message = { chtype: 'Message', chfolder: 'sent', chfrom: 'JS', chto: 'KB', chsubject: 'Lunch?', guid: 'g-1' };
  const sendMessage = () => office.simulateDevice('JS').send([], { Chat: [{ ...message, chsyncstatus: 'A' }] });
  expect([await sendMessage(), await sendMessage()]).toEqual(['TRUE', 'TRUE']);
  const inbox = await office.simulateDevice('KB').sync([{ Type: 'ChatSync', LastSync: '' }]);
  expect(inbox.Chat!.filter(({ chsubject }) => chsubject === 'Lunch?')).toMatchObject([
    { chfolder: 'inbox', chto: 'KB' },
  ]);
});

test('for each kind of job that a crew selects, the office adds a charge to the job’s invoice', async () => {
  const JobType = { RNumber: 'R10267', Type: 'LOCAL,STORE' };
  expect(await office.simulateDevice('JS').send([], { JobType: [{}] }, { JobType } as never)).toBe('TRUE');
  const { Custinvh, Custinvd } = await office
    .simulateDevice('JS')
    .sync([{ Type: 'JobSync', Rpid: 'R10267', LastSync: '1' }]);
  const { ciinv } = Custinvh![0]!;
  expect(Custinvd).toMatchObject([
    { ciinv, ciddesc: 'Local move' },
    { ciinv, ciddesc: 'Into storage' },
  ]);
});

test('a warehouse object is found at its new location and in its new container, and moves together with it', async () => {
  const device = office.simulateDevice('KB');
  const findNumbers = async (Barcode: string) =>
    ((await device.sync([{ Type: 'Barcode', Barcode, LastSync: '1' }])).Code ?? []).map(({ cnumber }) => cnumber);
  const Objects = [{ objectnumber: '20001A' }];
  const move = { Type: 'SetLocations', Objects, Location: 'DOCK', ObjectTable: 'inventory', LastSync: '1' };
  expect((await device.sync([move])).Code).toMatchObject([{ cnumber: '20001A', clocation: 'DOCK' }]);
  expect(await findNumbers('dock')).toEqual(expect.arrayContaining(['DOCK', '20001A']));
  const newCrateAndObject = [{ rcdesc: 'New crate', rcitemmake: 'Crate' }, ...Objects];
  const packingReply = await device.sync([
    { Type: 'SetCasing', Objects: newCrateAndObject, rpidnumber: 'R10272', LastSync: '1' },
  ]);
  const crateNumber = packingReply.Reminvent!.find(({ rcdesc }) => rcdesc === 'New crate')!.rcbarcode!;
  expect(crateNumber).toMatch(/^\d+P$/);
  expect(await findNumbers(crateNumber)).toEqual([crateNumber, '20001A']);
  expect(await findNumbers('Partial:ZZZ')).toEqual([]);
  // Pack the crate into a larger one, 30002P, and move that.
  const largerCrate = { caseid: '9006' };
  await device.sync([{ Type: 'SetCasing', Objects: [largerCrate, { objectnumber: crateNumber }], LastSync: '1' }]);
  await device.sync([{ ...move, Objects: [{ objectnumber: '30002P' }], Location: 'A-01' }]);
  expect(await findNumbers('A-01')).toEqual(expect.arrayContaining(['30002P', crateNumber, '20001A']));
});

test('a report that the office creates can be downloaded by the ID in the reply', async () => {
  const device = office.simulateDevice('JS');
  const reply = await device.send([{ Type: 'Report', Name: 'InventoryPDF', Params: 'rp,R10234;' }]);
  expect(reply).toMatch(/^TRUE\d+$/);
  const { GetFile } = await device.sync([{ Type: 'GetFile', Params: reply.slice(4) }]);
  expect(Buffer.from(GetFile!.map(({ Data }) => Data).join(''), 'base64').toString('latin1')).toMatch(
    /^%PDF.*%%EOF\s*$/s,
  );
});

describe('simulated faults', () => {
  const records = { Custcon: [{ tableID: 1, rpidnumber: 'R10234', ccname: 'Sent', ccsyncstatus: 'A' }] };
  const isStored = async () => (await office.officeRows('Custcon')).some(({ ccname }) => ccname === 'Sent');
  const noReply = 'no answer';

  test.each([
    [{ lose: true }, noReply, true],
    [{ cut: true }, expect.stringMatching(/^\{[^}]*$/), true],
    [{ page: true }, expect.stringContaining('Hotel'), false],
    [{ error: 'FALSE Closed for lunch.' }, 'FALSE Closed for lunch.', false],
    [{ status: 500 }, expect.any(String), false],
    [{ down: true }, noReply, false],
    [{ lose: true, type: 'ChatSync' }, expect.stringContaining('Sent'), true],
  ])('%j causes one such reply, and the next request succeeds', async (fault, expectedReply, shouldBeStored) => {
    await office.post('misbehave', fault);
    const getReply = () =>
      office
        .simulateDevice('JS')
        .send(jobSync, records, startedByUser)
        .catch(() => noReply);
    expect(await getReply()).toEqual(expectedReply);
    expect(await isStored()).toBe(shouldBeStored);
    expect(await getReply()).toContain('"ccname":"Sent"');
  });
});

test('on a new day, today’s diary entries move to that day, except those that somebody has changed', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2025, 4, 5, 9) });
  await office.post('reset');
  await sendRows({ Diary: [{ tableID: 1, ddid: '3001', ddcompleted: 'Y', ddsyncstatus: 'M' }] });
  vi.setSystemTime(new Date(2025, 4, 6, 7));
  const diary = await office.officeRows('Diary');
  const dayOf = (id: string) => diary.find(({ ddid }) => ddid === id)!.dddateiso;
  expect([dayOf('3001'), dayOf('3002')]).toEqual(['2025-05-05', '2025-05-06']);
});

test('visitors of the office’s website see its rows, can edit them, and can restore the original data', async () => {
  const jobs = await office.officeRows('Removal');
  await office.post('Removal.json', { rnumber: 'R10251', deleted: true });
  await office.post('<b>.json', {});
  await office.post('Custcon.json', [{ ccname: 'One' }, { ccname: 'Two' }]);
  expect(await office.officeRows('Removal')).toHaveLength(jobs.length - 1);
  expect(await office.get('/office/')).toContain(`<a href="/office/Removal">Jobs</a> <small>${jobs.length - 1}<`);
  await office.post('Custcon.json', { ccname: '<script>' });
  expect(await office.get('/office/Custcon')).toContain('<td>&lt;script&gt;</td>');
  await office.post('reset');
  expect(await office.officeRows('Removal')).toEqual(jobs);
  expect(JSON.parse(await office.get('/config.json'))).toMatchObject({ companyCode: 'lantern' });
  expect(await office.get('/index.html')).toBe('the app');
});
