import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { plainDates } from '#values/time/dates';
import { startTestOffice } from './testOffice';

let office: Awaited<ReturnType<typeof startTestOffice>>;
beforeEach(async () => {
  office = await startTestOffice();
});
afterEach(() => {
  vi.useRealTimers();
  office.close();
});

const asking = [{ Type: 'JobSync' }];
const day = (shift: number) => plainDates.toIso(plainDates.daysFromNow(shift));
const sending = { userDriven: 'Yes' };
const send = (records: object, name = 'JS') => office.simulateDevice(name).sync(asking, records as never, sending);

describe('login', () => {
  test.each([
    ['JS', 'practice', 'TRUE'],
    ['jo.smith@lantern-removals.example', 'practice', 'TRUE'],
    ['JS', 'Practice', expect.stringMatching(/^FALSE/)],
    ['JS', '', expect.stringMatching(/^FALSE/)],
    ['XY', 'practice', expect.stringMatching(/^FALSE/)],
    ['tqadmin', 'practice', expect.stringMatching(/^FALSE/)],
  ])('%s with "%s"', async (name, password, answer) => {
    expect(await office.simulateDevice(name, password).login()).toEqual(answer);
  });

  test('without one, nothing is told and nothing taken in', async () => {
    const stranger = office.simulateDevice('JS', '');
    expect(await stranger.send([{ Type: 'CodeSync', LastSync: '', CodeAll: 'true' }])).toMatch(/^FALSE/);
    expect(await stranger.send([], { Custcon: [{ ccname: 'Stranger' }] })).toMatch(/^FALSE/);
    expect(JSON.stringify(await office.officeRows('Custcon'))).not.toContain('Stranger');
    expect(await stranger.send([{ Type: 'Connect' }])).toBe('TRUE');
  });

  test('a changed password counts at once, but the session that changed it may still end', async () => {
    const device = office.simulateDevice('KB');
    const session = { syncID: 'one' };
    const change = { Type: 'ChangePassword', OldPassword: 'practice', NewPassword: 'new', LastSync: '1' };
    expect(await device.sync([{ ...change, OldPassword: 'wrong' }])).toMatchObject({ Event: [{ etype: 'false' }] });
    expect(await device.sync([change], {}, session)).toEqual({ Event: [{ etype: 'true' }] });
    expect(await device.send([{ Type: 'FinaliseSync' }], {}, session)).toBe('TRUE');
    expect(await device.login()).toMatch(/^FALSE/);
    expect(await office.simulateDevice('KB', 'new').login()).toBe('TRUE');
  });
});

describe('what a new device receives', () => {
  test('all codes, then the settings as this user has them', async () => {
    const device = office.simulateDevice('JS');
    const all = await device.sync([{ Type: 'CodeSync', LastSync: '', CodeAll: 'true' }]);
    expect(all.Language!.length).toBeGreaterThan(50);
    expect(all.GetFile![0]!.FileName).toMatch(/^Logo/);
    const units = all.Code!.find(({ ccode }) => ccode === 'UserVolume')!;

    await send({ Code: [{ tableID: 7, ...units, cvalue: 'Feet', csyncstatus: 'M' }] });
    const settingOf = async (name: string, more = {}) =>
      (await office.simulateDevice(name).sync([{ LastSync: '-1', ...more, Type: 'UserSync' }])).Code!.find(
        ({ rowid }) => rowid === units.rowid,
      )?.cvalue;
    expect([await settingOf('JS'), await settingOf('KB')]).toEqual(['Feet', '']);
    expect(await settingOf('JS', { ResetDefaults: 'Y' })).toBe('');
  });

  test('the work around today with its jobs, and the news', async () => {
    const { Diary, Removal, Reminvent } = await office
      .simulateDevice('JS')
      .sync([{ Type: 'JobSync', DateFrom: day(-1), DateTo: day(3) }]);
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

  test('a job by its number, and word when there is none', async () => {
    const device = office.simulateDevice('KB');
    const found = await device.sync([{ Type: 'JobSync', JobNumber: '10102', LastSync: '1' }]);
    expect(found.Removal).toMatchObject([{ rnumber: 'R10102', rlast: 'Castellan' }]);
    expect(await device.send([{ Type: 'JobSync', JobNumber: 'R1', LastSync: '1' }])).toBe(
      'FALSE Job R1 was not found.',
    );
  });
});

describe('what a device sends', () => {
  const chair = { rpidnumber: 'R10251', rctype: 'Furniture', rcinvent: 'Y', rcsyncstatus: 'A', rcdesc: 'Chair' };
  const neighbour = { rpidnumber: 'R10251', cctype: 'Neighbour', ccname: 'Mr Hale', ccsyncstatus: 'A' };
  const countOf = async (table: string, column: string, value: string) =>
    (await office.officeRows(table)).filter((row) => row[column] === value).length;

  test('an item sent again because its answer was lost is there once', async () => {
    const records = { Inventory: [{ tableID: 12, ...chair, rcunique: 'u-1' }] };
    const [first] = (await send(records)).Reminvent!;
    const [again] = (await send(records)).Reminvent!;
    expect(first).toMatchObject({ tableID: '12', rpidnumber: 'R10251', riid: expect.stringMatching(/^\d+$/) });
    expect(again!.riid).toBe(first!.riid);
    expect(await countOf('Reminvent', 'rcunique', 'u-1')).toBe(1);
  });

  test('sent again, it leaves alone what colleagues changed, and can still be deleted', async () => {
    const added = { tableID: 12, ...chair, rcunique: 'u-1', rcroom: 'Hall' };
    const { riid } = (await send({ Inventory: [added] })).Reminvent![0]!;
    await office.post('Reminvent.json', { riid, rcroom: 'Study' });
    const [again] = (await send({ Inventory: [{ ...added, rcdesc: 'Chair, red' }] })).Reminvent!;
    expect(again).toMatchObject({ riid, rcroom: 'Study', rcdesc: 'Chair, red' });
    const stub = { tableID: 12, riid: '', rcinvent: 'Y', rcunique: 'u-1', rpidnumber: 'R10251', rcsyncstatus: 'D' };
    await send({ Inventory: [stub] });
    expect(await countOf('Reminvent', 'riid', riid!)).toBe(0);
  });

  test('rows without a mark of their own are told apart', async () => {
    const sent = {
      Custcon: [
        { tableID: 3, ...neighbour },
        { tableID: 4, ...neighbour },
      ],
    };
    await send(sent);
    await send(sent);
    expect(await countOf('Custcon', 'ccname', 'Mr Hale')).toBe(3);
    const other = { rpidnumber: 'R10251', cctype: 'Caretaker', ccname: 'Ms Ford', ccadd1: '9 Quay', ccsyncstatus: 'A' };
    await send({ Custcon: [{ tableID: 3, ...other }] });
    expect(await countOf('Custcon', 'ccadd1', '9 Quay')).toBe(1);
    expect(await countOf('Custcon', 'ccname', 'Mr Hale')).toBe(3);
  });

  test('a job made on the device gets its number, and everything of it follows', async () => {
    const job = (tableID: number, rlast: string) => ({
      tableID,
      rnumber: '999999',
      rnum: '999999',
      rsyncstatus: 'A',
      rlast,
      rfadd1: `Home of ${rlast}`,
    });
    const first = await send({
      Custcon: [{ tableID: 1, ...neighbour, rpidnumber: '999999' }],
      Removal: [job(5, 'Moreau')],
    });
    const { rnumber } = first.Removal![0]!;
    expect(first.Removal).toMatchObject([
      { tableID: '5', rnumber: expect.stringMatching(/^R\d{5}$/), rlast: 'Moreau' },
    ]);
    expect(first.Custcon).toMatchObject([{ tableID: '1', rpidnumber: rnumber }]);

    const late = await send({ Inventory: [{ tableID: 8, ...chair, rpidnumber: '999999', rcunique: 'u-2' }] });
    expect(late.Reminvent![0]!.rpidnumber).toBe(rnumber);
    expect((await send({ Removal: [job(5, 'Moreau')] })).Removal![0]!.rnumber).toBe(rnumber);
    const [second] = (await send({ Removal: [job(6, 'Petit')] })).Removal!;
    const [colleague] = (await send({ Removal: [job(5, 'Moreau')] }, 'KB')).Removal!;
    expect(new Set([rnumber, second!.rnumber, colleague!.rnumber]).size).toBe(3);
  });

  test('a review of the day belongs to no job', async () => {
    const day = plainDates.toIso();
    const { Rating } = await send({ Rating: [{ tableID: 1, rpidnumber: day, racode: 'DayFuel', rasyncstatus: 'A' }] });
    expect(Rating![0]).not.toHaveProperty('rpidnumber');
    expect((await office.officeRows('Rating'))[0]).toMatchObject({ rpidnumber: day, racode: 'DayFuel' });
  });

  test('changes of some columns leave the others, and colleagues hear of them', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 });
    const token = plainDates.toToken();
    vi.setSystemTime(Date.now() + 600_000);
    const changed = { tableID: 2, rnumber: 'R10234', rfadd1: '14 Mill Lane', rsyncstatus: 'M' };
    expect((await send({ Removal: [changed] })).Removal).toMatchObject([{ rfadd1: '14 Mill Lane', rlast: 'Hartmann' }]);
    const news = await office.simulateDevice('KB').sync([
      { Rpid: 'R10234', LastSync: token },
      { Rpid: 'R10260', LastSync: token },
    ]);
    expect(news).toEqual({ Removal: [expect.objectContaining({ rfadd1: '14 Mill Lane' })] });
    expect(news.Removal![0]).not.toHaveProperty('tableID');
  });

  test('deletions go both ways, and a late edit brings a row back', async () => {
    const [line] = (await office.officeRows('Reminvent')).filter(({ rpidnumber }) => rpidnumber === 'R10234');
    const keys = { riid: line!.riid!, rcid: line!.rcid!, rcinvent: 'Y', rpidnumber: 'R10234' };
    const gone = { Inventory: [{ tableID: 9, ...keys, rcsyncstatus: 'D' }] };
    await send(gone);
    await send(gone);
    expect(await countOf('Reminvent', 'riid', keys.riid)).toBe(0);
    const job = await office.simulateDevice('KB').sync([{ Type: 'JobSync', Rpid: 'R10234', LastSync: '1' }]);
    expect(job.Reminvent).toContainEqual({ riid: keys.riid, rcid: keys.rcid, rcinvent: 'Y', rcsyncstatus: 'D' });
    await send({ Inventory: [{ ...line, tableID: 4, rcdesc: 'Sofa, blue', rcsyncstatus: 'M' }] }, 'KB');
    expect(await countOf('Reminvent', 'rcdesc', 'Sofa, blue')).toBe(1);
  });

  test('a file is acknowledged without its data', async () => {
    const photo = { tableID: 21, rpidnumber: 'R10234', fifilename: 'a.jpg', fidata: 'AAAA', fisyncstatus: 'A' };
    const { File } = await office.simulateDevice('JS').sync([{ Type: 'FileSync', LastSync: '' }], { File: [photo] });
    expect(File).toEqual([{ tableID: '21', fiid: expect.any(String) }]);
  });

  test('pending charges come back with their price', async () => {
    const [line] = (await office.officeRows('Custinvd')).filter(({ cidrate }) => !cidrate);
    const header = { userDriven: 'Yes', refreshCharges: 'Yes' };
    const sent = { Custinvd: [{ tableID: 1, ...line, cidsyncstatus: 'M' }] };
    const { Custinvd } = await office.simulateDevice('JS').sync(asking, sent, header);
    expect(Custinvd).toMatchObject([{ cidrate: '45.60', cidratetax: '7.60', cidvalue: '91.20', cidtax: '15.20' }]);
  });
});

test('a message of the office goes to its reader alone, whose other devices hear when he has read it', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 });
  const since = [{ Type: 'ChatSync', LastSync: plainDates.toToken() }];
  vi.setSystemTime(Date.now() + 600_000);
  await office.post('Chat.json', { chfolder: 'inbox', chto: 'JS', chsubject: 'Bring the ladder', chread: 'N' });
  const { Chat } = await office.simulateDevice('JS').sync(since);
  expect(Chat).toMatchObject([{ chsubject: 'Bring the ladder' }]);
  expect(await office.simulateDevice('KB').send(since)).toBe('TRUE');
  await send({ Chat: [{ tableID: 1, ...Chat![0], chread: 'Y', chsyncstatus: 'M' }] });
  expect((await office.simulateDevice('JS').sync(since)).Chat).toMatchObject([{ mid: Chat![0]!.mid, chread: 'Y' }]);
  expect((await office.simulateDevice('JS').sync([{ Type: 'ChatSync', LastSync: '' }])).Chat!.length).toBe(4);
});

test('a message to a colleague lands in the right inbox', async () => {
  const message = { chtype: 'Message', chfolder: 'sent', chfrom: 'JS', chto: 'KB', chsubject: 'Lunch?', guid: 'g-1' };
  const sent = () => office.simulateDevice('JS').send([], { Chat: [{ ...message, chsyncstatus: 'A' }] });
  expect([await sent(), await sent()]).toEqual(['TRUE', 'TRUE']);
  const inbox = await office.simulateDevice('KB').sync([{ Type: 'ChatSync', LastSync: '' }]);
  expect(inbox.Chat!.filter(({ chsubject }) => chsubject === 'Lunch?')).toMatchObject([
    { chfolder: 'inbox', chto: 'KB' },
  ]);
});

test('a kind of job that a crew asks for comes back as a charge', async () => {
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

test('objects stay where they were put', async () => {
  const device = office.simulateDevice('KB');
  const search = async (Barcode: string) =>
    ((await device.sync([{ Type: 'Barcode', Barcode, LastSync: '1' }])).Code ?? []).map(({ cnumber }) => cnumber);
  const Objects = [{ objectnumber: '20001A' }];
  const move = { Type: 'SetLocations', Objects, Location: 'DOCK', ObjectTable: 'inventory', LastSync: '1' };
  expect((await device.sync([move])).Code).toMatchObject([{ cnumber: '20001A', clocation: 'DOCK' }]);
  expect(await search('dock')).toEqual(expect.arrayContaining(['DOCK', '20001A']));
  const crate = [{ rcdesc: 'New crate', rcitemmake: 'Crate' }, ...Objects];
  const packed = await device.sync([{ Type: 'SetCasing', Objects: crate, rpidnumber: 'R10272', LastSync: '1' }]);
  const container = packed.Reminvent!.find(({ rcdesc }) => rcdesc === 'New crate')!.rcbarcode!;
  expect(container).toMatch(/^\d+P$/);
  expect(await search(container)).toEqual([container, '20001A']);
  expect(await search('Partial:ZZZ')).toEqual([]);
  const outer = { caseid: '9006' };
  await device.sync([{ Type: 'SetCasing', Objects: [outer, { objectnumber: container }], LastSync: '1' }]);
  await device.sync([{ ...move, Objects: [{ objectnumber: '30002P' }], Location: 'A-01' }]);
  expect(await search('A-01')).toEqual(expect.arrayContaining(['30002P', container, '20001A']));
});

test('a report is printed and fetched by its id', async () => {
  const device = office.simulateDevice('JS');
  const reply = await device.send([{ Type: 'Report', Name: 'InventoryPDF', Params: 'rp,R10234;' }]);
  expect(reply).toMatch(/^TRUE\d+$/);
  const { GetFile } = await device.sync([{ Type: 'GetFile', Params: reply.slice(4) }]);
  expect(Buffer.from(GetFile!.map(({ Data }) => Data).join(''), 'base64').toString('latin1')).toMatch(
    /^%PDF.*%%EOF\s*$/s,
  );
});

describe('misbehaving', () => {
  const row = { Custcon: [{ tableID: 1, rpidnumber: 'R10234', ccname: 'Sent', ccsyncstatus: 'A' }] };
  const isStored = async () => (await office.officeRows('Custcon')).some(({ ccname }) => ccname === 'Sent');
  const failed = 'no answer';

  test.each([
    [{ lose: true }, failed, true],
    [{ cut: true }, expect.stringMatching(/^\{[^}]*$/), true],
    [{ page: true }, expect.stringContaining('Hotel'), false],
    [{ error: 'FALSE Closed for lunch.' }, 'FALSE Closed for lunch.', false],
    [{ status: 500 }, expect.any(String), false],
    [{ down: true }, failed, false],
    [{ lose: true, type: 'ChatSync' }, expect.stringContaining('Sent'), true],
  ])('%j', async (mischief, answer, stored) => {
    await office.post('misbehave', mischief);
    const reply = () =>
      office
        .simulateDevice('JS')
        .send(asking, row, sending)
        .catch(() => failed);
    expect(await reply()).toEqual(answer);
    expect(await isStored()).toBe(stored);
    expect(await reply()).toContain('"ccname":"Sent"');
  });
});

test('on a new day the sample moves on, and what somebody did stays where it was', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2025, 4, 5, 9) });
  await office.post('reset');
  await send({ Diary: [{ tableID: 1, ddid: '3001', ddcompleted: 'Y', ddsyncstatus: 'M' }] });
  vi.setSystemTime(new Date(2025, 4, 6, 7));
  const diary = await office.officeRows('Diary');
  const dayOf = (id: string) => diary.find(({ ddid }) => ddid === id)!.dddateiso;
  expect([dayOf('3001'), dayOf('3002')]).toEqual(['2025-05-05', '2025-05-06']);
});

test('people see what the office holds, and put it back', async () => {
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
