import { describe, expect, test, vi } from 'vitest';
import { saveNotes } from '#core/notes/saveNotes';
import { isTextOnly } from '#core/review/question';
import { Review } from '#core/review/review';
import { sync, syncWorker } from '#core/sync/sync';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import type { Code, Diary, Remcost } from '#database/rows';
import { entryHandlers } from '#forms/diary/daily/entryHandlers';
import type { DiaryListRow } from '#forms/diary/daily/listRow';
import { editValues } from '#forms/materials/materialsList';
import { editTimes } from '#forms/timesheet/editing';
import { parseReceipt, serializeReceipt } from '#records/account/paymentReceipt';
import { addResourceNames } from '#records/diary/crewNames';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { addScan } from '#records/diary/unmatchedScans';
import { recalcMode } from '#records/items/materials/materials';
import { quantitiesOf } from '#records/items/materials/quantities';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import { rating } from '#records/reviews/rating';
import { events } from '#session/events';
import { plainDates } from '#values/time/dates';
import { workedHours } from '#values/time/hours';
import { addChair, JOB } from '../testDevice';
import { device, sendingOrders, splitAndSort, switchToPhoneOf, syncJob, workOnBothPhones } from './bothPhones';

const openReview = () => Review.open({ type: 'JobChecklist', key: JOB });

test.each(sendingOrders)(
  'a review that two colleagues begin is one, with the answers of both: %s sends first',
  async (...order) => {
    await workOnBothPhones(order, async (name) => {
      const review = await openReview();
      const questions = review.questions.value.filter((question) => !isTextOnly(question));
      await review.save(questions[name === 'JS' ? 0 : 1]!, { raanswer: 'Yes', racomments: name });
    });
    const there = await device.officeRows('Rating', { rpidnumber: JOB, ratype: 'JobChecklist' });
    expect(new Set(there.map(({ racode }) => racode)).size).toBe(there.length);
    expect(there.flatMap(({ racomments }) => racomments || []).sort()).toEqual(['JS', 'KB']);
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      const { rows } = await openReview();
      expect(rows.map(({ raid, raanswer }) => `${raid} ${raanswer}`).sort()).toEqual(
        there.map(({ raid, raanswer }) => `${raid} ${raanswer ?? ''}`).sort(),
      );
    }
  },
);

test.each(sendingOrders)(
  'each adds a line to the notes of a job, and so does the office: all three stand, %s first',
  async (...order) => {
    const notesOf = async () => (await removal.get({ rnumber: JOB }))[0]!;
    const before = (await notesOf()).rsmspecial;
    await workOnBothPhones(order, async () => {});
    await device.editOfficeRows('Removal', { rnumber: JOB, rsmspecial: `${before}\nCustomer pays the parking.` });
    await workOnBothPhones(order, async (name) => {
      const job = await notesOf();
      await saveNotes(job, { rsmspecial: `${job.rsmspecial}\n${name} has the keys.` });
    });
    const [there] = await device.officeRows('Removal', { rnumber: JOB });
    const lines = ['Customer pays the parking.', 'JS has the keys.', 'KB has the keys.'];
    expect(there!.rsmspecial!.slice(before.length).split('\n').filter(Boolean).sort()).toEqual(lines);
    for (const name of order) {
      await switchToPhoneOf(name);
      expect([(await notesOf()).rsmspecial, await device.pendingChanges()]).toEqual([there!.rsmspecial, []]);
    }
  },
);

test.each([
  ['Removal', 'rnumber', 'rsmspecialappend'],
  ['Removal', 'rnumber', 'rfcomment'],
  ['Diary', 'ddid', 'ddcomment'],
  ['Rating', 'raid', 'racomments'],
] as const)('of the comments that two write in one place, both stay: %s %s %s', async (table, key, column) => {
  const known = { rnumber: JOB, ddid: '90003', raid: '91001' }[key];
  const about: Record<string, string> =
    table === 'Removal' ? {} : { rpidnumber: JOB, ratype: 'JobChecklist', racode: 'OLD1' };
  await device.editOfficeRows(table, { ...about, [key]: known, [column]: 'Ring twice' });
  for (const order of sendingOrders) {
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (name) => {
      const [row] = await database.q({ table, conditions: [{ name: key as never, op: 'key', val: known }] });
      const text = (row as object as Record<string, string>)[column];
      await database.save(table, { tableID: row!.tableID, [column]: `${text}\n${name}, ${order}` });
    });
  }
  const [there] = await device.officeRows(table, { [key]: known });
  expect(there![column]!.split('\n').sort()).toEqual([
    ...sendingOrders.flatMap((order) => order.map((name) => `${name}, ${order}`)).sort(),
    'Ring twice',
  ]);
});

test.each(sendingOrders)(
  'of an answer that is a text, both lines stay in both its cells: %s sends first',
  async (...order) => {
    const row = { raid: '91001', rpidnumber: JOB, ratype: 'JobChecklist', racode: 'OLD1' };
    await device.editOfficeRows('Rating', { ...row, raanswer: 'Two doors', racomments: 'Two doors' });
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (name) => {
      const [{ tableID, raanswer } = {} as never] = await rating.getByMid('91001');
      const text = `${raanswer}\nSaid ${name}`;
      await rating.save({ tableID, raanswer: text, racomments: text });
    });
    const [there] = await device.officeRows('Rating', { raid: '91001' });
    expect(there!.raanswer!.split('\n').sort()).toEqual(['Said JS', 'Said KB', 'Two doors']);
    expect(there!.racomments).toBe(there!.raanswer);
  },
);

test.each(sendingOrders)(
  'what two write beside a question that nobody has answered answers it not: %s sends first',
  async (...order) => {
    await device.editOfficeRows('Rating', {
      raid: '91001',
      rpidnumber: JOB,
      ratype: 'JobChecklist',
      racode: 'OLD1',
      racomments: 'Two doors',
    });
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (name) => {
      const [{ tableID } = {} as never] = await rating.getByMid('91001');
      await rating.save({ tableID, racomments: name === 'JS' ? '' : 'Two doors\nSaid KB' });
    });
    const [there] = await device.officeRows('Rating', { raid: '91001' });
    expect([there!.raanswer ?? '', there!.racomments!.trim()]).toEqual(['', 'Said KB']);
  },
);

test.each(sendingOrders)(
  'of a payment that both correct, what is sent last stands at once: %s sends first',
  async (...order) => {
    const receipt = (receiptAmount: string) =>
      serializeReceipt({ ...parseReceipt(), receiptUser: 'JS', receiptAmount });
    await device.editOfficeRows('Diary', {
      ddid: '90003',
      rpidnumber: JOB,
      ddtype: 'Payment',
      dddebrief: receipt('40.00'),
    });
    await workOnBothPhones(order, async () => {});
    const amounts = { JS: '50.00', KB: '45.00' } as Record<string, string>;
    for (const name of order) {
      await switchToPhoneOf(name);
      vi.setSystemTime(Date.now() + 6000);
      await diary.save({ tableID: (await diary.getByMid('90003'))[0]!.tableID, dddebrief: receipt(amounts[name]!) });
    }
    const there: unknown[] = [];
    for (const name of [...order, ...order]) {
      await switchToPhoneOf(name);
      vi.setSystemTime(Date.now() + 6000);
      await syncJob();
      there.push(parseReceipt((await device.officeRows('Diary', { ddid: '90003' }))[0]!.dddebrief).receiptAmount);
    }
    const [first, last] = order.map((name) => amounts[name]);
    expect(there).toEqual([first, last, last, last]);
  },
);

describe.each(sendingOrders)('follow-up questions go with the answer that stays: %s sends first', (...order) => {
  const answers = (rows: readonly { racode: string; raanswer: string }[]) =>
    rows.flatMap(({ racode, raanswer }) => (/Piano/.test(racode) ? `${racode} ${raanswer ?? ''}` : [])).sort();

  async function answer(racode: string, raanswer: string, time: string): Promise<void> {
    const review = await openReview();
    const question = review.questions.value.find(({ row }) => row.value.racode === racode)!;
    await review.save(question, { raanswer, ratime: `2030-01-01 ${time}` });
  }

  const sayYes = async (time: string) => {
    await answer('JobPiano', 'Yes', time);
    await answer('PianoFloors', 'Two $120', time);
  };

  test.each([
    ['a new review', false],
    ['one that both have', true],
  ])('of %s', async (_, isKnown) => {
    if (isKnown) await workOnBothPhones(order, async (name) => name === 'KB' && sayYes('07:00:00'));
    await workOnBothPhones(order, (name) =>
      name === 'KB' ? sayYes('08:00:00') : answer('JobPiano', 'No', '09:00:00'),
    );
    const there = answers((await device.officeRows('Rating', { rpidnumber: JOB, ratype: 'JobChecklist' })) as never);
    const isYes = there.includes('JobPiano Yes');
    expect(there).toHaveLength(isYes ? 2 : 1);
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect(answers((await openReview()).rows)).toEqual(there);
      expect(await device.pendingChanges()).toEqual([]);
    }
    if (!isKnown) expect(there).toEqual(['JobPiano No']);
  });

  test('also when a colleague has taken back for a moment what brings in the question', async () => {
    await workOnBothPhones(order, async (name) => name === 'KB' && sayYes('07:00:00'));
    await workOnBothPhones(order, async (name) => {
      if (name === 'JS') return answer('PianoFloors', 'Three $180', '08:00:00');
      await answer('JobPiano', 'No', '08:00:00');
      await answer('JobPiano', 'Yes', '08:00:05');
    });
    const expected = ['JobPiano Yes', 'PianoFloors Three $180'];
    expect(answers((await device.officeRows('Rating', { rpidnumber: JOB, ratype: 'JobChecklist' })) as never)).toEqual(
      expected,
    );
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect(answers((await openReview()).rows)).toEqual(expected);
      expect(await device.pendingChanges()).toEqual([]);
    }
  });
});

test('who only opens a review sends nothing', async () => {
  await openReview();
  expect(await device.pendingChanges()).toEqual([]);
});

describe.each(sendingOrders)('the materials of what two phones have packed, %s first', (...order) => {
  const television = { ctype: 'Furniture', ccode: 'TV', cdesc: 'Television', cpacktypelist: 'TVBOX,,2' };
  const rebuild = () => remcost.checkRecalc('show', recalcMode(), 'true');
  const pack = async () => {
    await setCurrentRemoval(JOB);
    await remcost.add({ items: [television], estAct: 'E', invent: 'Y' });
  };
  const wanted = { inid: 'TVBOX', rcautocreate: 'Y' } as const;
  const boxes = async () =>
    (await remcost.get({ rp: JOB, autocreate: 'Y' })).filter(({ inid }) => inid === wanted.inid);
  const expectThere = async (expected: Partial<Remcost>) => {
    expect(await device.officeRows('Remcost', { rpidnumber: JOB, ...wanted })).toEqual([
      expect.objectContaining(expected),
    ]);
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect(await boxes()).toEqual([expect.objectContaining(expected)]);
      expect(await device.pendingChanges()).toEqual([]);
    }
  };

  test('are one line, with what both have taken out and brought back', async () => {
    await workOnBothPhones(order, async () => {
      await pack();
      await rebuild();
      const [line] = await boxes();
      await editValues(line as never, 'rcunits');
      await remcost.save({ tableID: line!.tableID, rcextra: '1' });
    });
    await workOnBothPhones(order, async () => {
      await setCurrentRemoval(JOB);
      await rebuild();
    });
    await expectThere({ rcest: '4', rcextra: '2', rcunits: '2' });
    expect(quantitiesOf((await boxes())[0]!).rcout).toBe(4);
  });
});

const picks = {
  AB: { ctype: 'Labour', cshort: 'AB' },
  JS: { ctype: 'Labour', cshort: 'JS' },
  KB: { ctype: 'Labour', cshort: 'KB' },
};
const book = async (entry: Diary, name: keyof typeof picks) =>
  database.save('Diary', await addResourceNames(entry, [picks[name] as Code]));
const scan = (entry: Diary, code: string) =>
  diary.save({ tableID: entry.tableID, dddebrief: addScan(entry.dddebrief, '2026-01-01', code) });
const takeOff = (entry: Diary, ddlabact: string) => diary.save({ tableID: entry.tableID, ddlabact });

test.each(sendingOrders)(
  'a receipt keeps the amount that one has corrected, the comment of the other and the words of the office, %s first',
  async (...order) => {
    const paid = { ...parseReceipt(), receiptClient: 'Ann Lee', receiptAmount: '500.00' };
    const entry = { ddid: '90005', rpidnumber: JOB, ddtype: 'Payment' };
    await device.editOfficeRows('Diary', { ...entry, dddebrief: `Deposit, slip 881\n${serializeReceipt(paid)}` });
    const stored = async () =>
      (await database.q({ table: 'Diary', conditions: [{ name: 'ddid', op: 'key', val: '90005' }] }))[0]!;
    const corrections = { JS: { receiptAmount: '450.00' }, KB: { receiptComments: 'Cash' } };
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (name) => {
      const now = await stored();
      const dddebrief = serializeReceipt(
        { ...parseReceipt(now.dddebrief), ...corrections[name as 'JS' | 'KB'] },
        now.dddebrief,
      );
      await diary.save({ tableID: now.tableID, dddebrief });
    });
    const [there] = await device.officeRows('Diary', { ddid: '90005' });
    expect(parseReceipt(there!.dddebrief)).toEqual({ ...paid, ...corrections.JS, ...corrections.KB });
    expect(there!.dddebrief).toContain('Deposit, slip 881');
  },
);

type EntryWork = (entry: Diary) => Promise<unknown>;

test.each(
  (
    [
      ['both book somebody', (e) => book(e, 'AB'), (e) => book(e, 'KB'), { ddlabact: ['AB', 'JS', 'KB', 'PL'] }],
      ['one books who is there already', (e) => book(e, 'AB'), (e) => book(e, 'JS'), { ddlabact: ['AB', 'JS', 'PL'] }],
      ['one takes off, one books', (e) => takeOff(e, 'JS'), (e) => book(e, 'KB'), { ddlabact: ['JS', 'KB'] }],
      [
        'both scan',
        (e) => scan(e, '7'),
        (e) => scan(e, '8'),
        { dddebrief: ['7', '8', 'Late. Erroneous Scans: Date: 2026-01-01 : 5'] },
      ],
    ] as [string, EntryWork, EntryWork, Record<string, string[]>][]
  ).flatMap((work) => sendingOrders.map((order) => [...work, order] as const)),
)('an entry keeps what two colleagues add to one of its lists: %s', async (_, ofJS, ofKB, expected, order) => {
  const before = { ddlabact: 'JS,PL', dddebrief: 'Late. Erroneous Scans: Date: 2026-01-01 : 5, ' };
  await device.editOfficeRows('Diary', { ddid: '90003', rpidnumber: JOB, ...before });
  const stored = async () =>
    (await database.q({ table: 'Diary', conditions: [{ name: 'ddid', op: 'key', val: '90003' }] }))[0]!;
  await workOnBothPhones(order, async () => {});
  await workOnBothPhones(order, async (name) => (name === 'JS' ? ofJS : ofKB)(await stored()));
  const [there] = await device.officeRows('Diary', { ddid: '90003' });
  const listed = (row: object) =>
    Object.fromEntries(
      Object.keys(expected).map((cell) => [cell, splitAndSort((row as Record<string, string>)[cell]!)]),
    );
  expect(listed(there!)).toEqual(expected);
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    expect(await stored()).toMatchObject(Object.fromEntries(Object.keys(expected).map((cell) => [cell, there![cell]])));
    expect(await device.pendingChanges()).toEqual([]);
  }
});

const status = (ddcompleted: string, ddcompletedby: string) => ({ ddcompleted, ddcompletedby });

test.each([
  ['a start undoes no completion', '', status('Y', 'JS')],
  ['who reopens an entry knew that it was completed', 'Y', status('S', '')],
])('%s', async (_, before, expected) => {
  vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
  for (const order of sendingOrders) {
    const lastupdated = new Date(Date.now() + 10_000).toISOString();
    await device.editOfficeRows('Diary', { ddid: '90006', rpidnumber: JOB, lastupdated, ...status(before, '') });
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (name) => {
      const [entry] = await diary.getByMid('90006');
      const row = { diary: entry!, removal: {} } as DiaryListRow;
      if (before) await (name === 'KB' && entryHandlers.changeStatus(row));
      else await diary.complete(entry!.tableID, name === 'JS' ? 'Y' : 'S');
    });
    expect(await device.officeRows('Diary', { ddid: '90006' })).toMatchObject([expected]);
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect(await diary.getByMid('90006')).toMatchObject([expected]);
      expect(await device.pendingChanges()).toEqual([]);
    }
  }
});

test('the office reads who has finished an entry, although a colleague has started it anew', async () => {
  const entry = { ddid: '90007', rpidnumber: JOB };
  await device.editOfficeRows('Diary', { ...entry, ...status('S', 'KB') });
  await workOnBothPhones(['JS', 'KB'], async () => {});
  await device.editOfficeRows('Diary', { ...entry, ...status('S', 'JS') });
  await workOnBothPhones(['KB', 'JS'], async (name) => {
    const [stored] = await diary.getByMid('90007');
    if (name === 'KB') await entryHandlers.changeStatus({ diary: stored!, removal: {} } as DiaryListRow);
  });
  expect(await device.officeRows('Diary', { ddid: '90007' })).toMatchObject([status('Y', 'KB')]);
});

const ann = { rpidnumber: JOB, rctype: 'Labour', rcdesc: 'Ann Brown', inid: 'AB', ddid: '90004', rcstart: '08:00' };
const day = '2026-05-12';
const bookAnn = (rcfinish: string, more: Partial<Remcost> = {}) =>
  database.save('Remcost', {
    ...ann,
    rcdateiso: day,
    rcfinish,
    rcact: String(workedHours(more.rcstart ?? ann.rcstart, rcfinish, 0) ?? 0),
    rcunique: crypto.randomUUID(),
    ...more,
  });

describe.each(sendingOrders)('somebody whom two colleagues book on one entry, %s first', (...order) => {
  const last = order[1] as 'JS' | 'KB';

  test.each<[string, Record<'JS' | 'KB', Parameters<typeof bookAnn>>, string[]]>([
    ['has one line', { JS: [''], KB: [''] }, [' 0']],
    ['has the hours that one of them says', { JS: ['17:30'], KB: [''] }, ['17:30 9.5']],
    ['has his own hours, not those of his entry', { JS: ['17:30'], KB: ['18:00'] }, ['17:30 9.5']],
    [
      'has the last hours that were entered for him',
      { JS: ['17:30'], KB: ['17:00'] },
      [last === 'JS' ? '17:30 9.5' : '17:00 9'],
    ],
    [
      'keeps a morning and an afternoon',
      { JS: ['12:00'], KB: ['17:00', { rcstart: '13:00' }] },
      ['12:00 4', '17:00 4'],
    ],
    [
      'is not booked twice when it is a truck',
      { JS: ['17:00', { rctype: 'Vehicle' }], KB: ['17:00', { rctype: 'Vehicle' }] },
      ['17:00 9'],
    ],
    [
      'keeps the hours of another day',
      { JS: ['12:00'], KB: ['12:00', { rcdateiso: '2026-05-13' }] },
      ['12:00 4', '12:00 4'],
    ],
  ])('%s', async (_, hours, expected) => {
    await device.editOfficeRows('Diary', {
      ddid: '90004',
      rpidnumber: JOB,
      ddtype: 'O',
      dddateiso: day,
      ddfinish: '18:00',
    });
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, (name) => bookAnn(...hours[name as 'JS' | 'KB']));
    const said = (lines: readonly object[]) =>
      (lines as Remcost[]).map(({ rcfinish = '', rcact }) => `${rcfinish} ${Number(rcact)}`).sort();
    expect(said(await device.officeRows('Remcost', { ddid: '90004' }))).toEqual(expected);
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect(said(await remcost.get({ ddid: '90004' }))).toEqual(expected);
      expect(await device.pendingChanges()).toEqual([]);
    }
  });
});

test('a correction made after the two lines became one stands on it', async () => {
  await device.editOfficeRows('Diary', { ddid: '90004', rpidnumber: JOB, ddtype: 'O', dddateiso: day });
  await workOnBothPhones(['JS', 'KB'], async () => {});
  await switchToPhoneOf('KB');
  await bookAnn('18:00');
  await syncJob();
  await switchToPhoneOf('JS');
  await bookAnn('17:30');
  await syncJob();
  await switchToPhoneOf('KB');
  const [line] = await remcost.get({ ddid: '90004' });
  await remcost.save({ tableID: line!.tableID, rcfinish: '19:00', rcact: '11' });
  await syncJob();
  const there = await device.officeRows('Remcost', { ddid: '90004' });
  expect(there.map(({ rcfinish, rcact }) => [rcfinish, Number(rcact)])).toEqual([['19:00', 11]]);
});

test.each(sendingOrders)(
  'who left early does not end the work for which a colleague has entered the finish: %s first',
  async (...order) => {
    const worker = { ...ann, rcdateiso: day };
    await device.editOfficeRows('Diary', {
      ddid: '90004',
      rpidnumber: JOB,
      ddtype: 'O',
      dddateiso: day,
      ddtime: '08:00',
    });
    await device.editOfficeRows('Remcost', { ...worker, rcid: '90004' });
    await workOnBothPhones(order, async () => {});
    vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
    await workOnBothPhones(order, async (name) => {
      const [entry] = await diary.get({ mid: '90004' });
      const [line] = await remcost.get({ ddid: '90004' });
      const row = { diary: entry!, removal: {}, jobsort: '', date: '', diarysort: '' };
      fillInNextForm(name === 'KB' ? { ddfinish: '16:00' } : { rcfinish: '12:15' });
      await editTimes(name === 'KB' ? row : { ...row, remcost: line! });
    });
    const [there] = await device.officeRows('Diary', { ddid: '90004' });
    expect([there?.ddtime, there?.ddfinish, Number(there?.ddhoursact)]).toEqual(['08:00', '16:00', 8]);
    const lines = await device.officeRows('Remcost', { ddid: '90004' });
    expect(lines.map(({ rcfinish, rcact }) => [rcfinish, Number(rcact)])).toEqual([['12:15', 4.25]]);
  },
);

test.each(sendingOrders)(
  'who has found a piece is named with it, also when both have added its check: %s first',
  async (...order) => {
    await workOnBothPhones(order, async (name) => {
      await setCurrentRemoval(JOB);
      const checks = [...(await remcost.getCheckTypes(JOB)).split(','), `Into store ${order[0]}`];
      const [typeAll, num] = [checks.join(), checks.length];
      await remcost.saveCheckNames(typeAll, JOB, { num, by: name });
      const [piece, other] = await remcost.get({ rp: JOB, reminvent: 'Y', estAct: 'A' });
      await remcost.checked({ id: (name === 'KB' ? piece : other)!.tableID }, { num, typeAll });
    });
    const lines = await device.officeRows('Reminvent', { rpidnumber: JOB });
    const place = lines.find(({ rcmarktypeall }) => rcmarktypeall)!.rcmarktypeall!.split(',').length;
    const found = lines.filter((line) => line[`rcmarkoff${place}`] === 'Y');
    expect(found.map((line) => line[`rcmarkby${place}`]).sort()).toEqual(['JS', 'KB']);
  },
);

describe.each(sendingOrders)('an unknown label that was scanned on a phone, %s first', (...order) => {
  const scanned = (name: string) =>
    addChair(`u-${name}`, {
      rcactuals: 'A',
      rcno: '77',
      rcdesc: 'Unknown Item',
      rcitemcomment: `Cracked, says ${name}`,
    });

  test.each([
    [
      'becomes the piece of a colleague',
      (name: string) =>
        name === 'JS'
          ? scanned(name)
          : addChair('n-Wardrobe', { rcactuals: 'A', rcno: '77', rcto: 'Residence', rcdesc: 'Wardrobe' }),
    ],
    ['is one line, also when both have scanned it', scanned],
  ])('%s', async (_, work) => {
    await workOnBothPhones(order, async (name) => {
      const fiitem = String(await work(name));
      const photo = { rpidnumber: JOB, fitable: 'Remcost', fiitem, fidesc: 'Crack', fidata: 'AAAA' };
      if (name === 'JS') await database.save('File', photo);
    });
    const [piece, ...others] = await device.officeRows('Reminvent', { rpidnumber: JOB, rcno: '77' });
    expect(others).toEqual([]);
    expect(piece!.rcitemcomment).toContain('Cracked, says JS');
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      const lines = (await remcost.get({ rp: JOB })).filter(({ rcno }) => rcno === '77');
      expect(lines).toMatchObject([{ riid: piece!.riid, rcdesc: piece!.rcdesc, rcitemcomment: piece!.rcitemcomment }]);
      await sync.sendRequest({ fileSync: true, silent: true }, 'withChanges');
      expect(await device.pendingChanges()).toEqual([]);
    }
    expect(await device.officeRows('File', { fidesc: 'Crack' })).toMatchObject([
      { fimref: piece!.riid, fidata: 'AAAA' },
    ]);
  });
});

test.each([
  ['gives his work to a colleague', { ddassigned: 'AB', ddlabact: 'AB' }],
  ['deletes the entry', { deleted: 'Y' }],
])('who is taken off a job hears of it once when the office %s', async (_, change) => {
  const entry = {
    ddid: '90002',
    rpidnumber: JOB,
    dddiary: 'O',
    dddateiso: plainDates.toIso(plainDates.daysFromNow(1)),
  };
  await device.editOfficeRows('Diary', { ...entry, ddassigned: 'KB' });
  await switchToPhoneOf('KB');
  const [start, end] = [plainDates.toIso(), plainDates.toIso(plainDates.daysFromNow(2))];
  const heard = vi.fn();
  const stop = events.on('assignmentsChanged', heard);
  await sync.sendRequest({ start, end, username: '', diary: '', silent: true }, 'alone');
  expect(heard).not.toHaveBeenCalled();
  await device.editOfficeRows('Diary', { ddid: '90002', ...change });
  for (const __ of [1, 2]) await syncWorker('BackgroundSync', 'now');
  stop();
  expect(heard).toHaveBeenCalledOnce();
});

test('sets that were doubled already become one on every phone and in the office, and no answer is lost', async () => {
  const question = {
    rpidnumber: JOB,
    ratype: 'JobChecklist',
    racode: 'OLD1',
    radateiso: '2026-01-01',
    ratime: '17:00:00',
  };
  const tape = { rpidnumber: JOB, rctype: 'Packing', inid: 'TAPE', rcautocreate: 'Y', rcest: '5' };
  await device.editOfficeRows('Rating', [
    { ...question, raid: '91001', racomments: 'Keys at No. 5' },
    { ...question, raid: '91002', raanswer: 'No' },
    {
      ...question,
      raid: '91003',
      raanswer: 'Yes',
      radateiso: '2026-01-02',
      ratime: '08:00:00',
      racomments: 'Ring twice',
    },
  ]);
  await device.editOfficeRows('Remcost', [
    { ...tape, rcid: '91001', rcunique: 'm-1' },
    { ...tape, rcid: '91002', rcunique: 'm-2', rcextra: '2' },
  ]);
  await workOnBothPhones(['JS', 'KB'], async () => {});
  const answer = { raid: '91001', raanswer: 'Yes', racomments: 'Keys at No. 5\nRing twice' };
  const line = { rcid: '91001', rcest: '5', rcextra: '2' };
  expect(await device.officeRows('Rating', { racode: 'OLD1' })).toMatchObject([answer]);
  expect(await device.officeRows('Remcost', { inid: 'TAPE', rcautocreate: 'Y' })).toMatchObject([line]);
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    const is = (column: string, val: string) => [{ name: column as never, op: 'eq', val }] as const;
    expect(await database.q({ table: 'Rating', conditions: is('racode', 'OLD1') })).toMatchObject([answer]);
    const materials = await database.q({ table: 'Remcost', conditions: is('inid', 'TAPE') });
    expect(materials.filter(({ rcautocreate }) => rcautocreate === 'Y')).toMatchObject([line]);
    expect(await device.pendingChanges()).toEqual([]);
  }
});
