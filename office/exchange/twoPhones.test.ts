/*
 * Checks that two phones working on one job without a network end up with the same rows as the
 * office, whichever sends first. One device plays both phones: phoneOf() switches between the
 * users, and each has a database of their own. Most tests put a row in the office, let both phones
 * fetch it with an empty bothWork(), let each make its change in a second bothWork(), and then
 * compare the office with both phones and look for pending changes. Row ids are therefore looked
 * up on the phone in use, not carried from one to the other.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { isText } from '#core/review/question';
import { Review } from '#core/review/review';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import type { Code, Diary } from '#database/rows';
import { editValues } from '#forms/materials/materialsList';
import { withResources } from '#forms/timesheet/crewLists';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { noteBefore } from '#records/diary/sharedCells';
import { withScan } from '#records/diary/unmatchedScans';
import { markColumns } from '#records/items/checks/checkColumns';
import { type Quantity, quantityColumns } from '#records/items/materials/quantities';
import { withQuantity } from '#records/items/packing/figures';
import { remcost } from '#records/items/remcost';
import { events } from '#session/events';
import { dates } from '#values/time/dates';
import { addChair, JOB, startWork } from './testDevice';

const device = await startWork();

/** The phone of one of the crew; both have the same job. */
async function phoneOf(name: string): Promise<void> {
  device.logout();
  await device.login(name);
}

/**
 * A failed exchange fails the test at this point, not later through rows that don't match.
 */
const exchange = async () =>
  expect(await sync.askAll({ silent: true, userDriven: true, rpidnumber: JOB })).toMatchObject({ outcome: 'done' });

// Both databases are emptied and filled again from the office. JS comes last, so a test that
// doesn't call phoneOf() runs on the phone of JS.
beforeEach(async () => {
  for (const name of ['KB', 'JS']) {
    await phoneOf(name);
    await database.deleteData(true);
    await exchange();
  }
});

/** Works on both phones without a network; then each sends and hears, in this order. */
async function bothWork(order: readonly string[], work: (name: string) => Promise<unknown>): Promise<void> {
  // JS works first in every case; the order given by the caller concerns the exchange alone.
  // Neither hears of the other's work before both have finished.
  for (const name of ['JS', 'KB']) {
    await phoneOf(name);
    await work(name);
  }
  // With JS first, the turns are JS, KB, JS, KB, JS, KB. JS can hear of KB's work in the second
  // turn at the earliest, and what a phone changes in response still has turns left to be sent and
  // heard.
  for (const name of [...order, ...order, ...order]) {
    await phoneOf(name);
    await exchange();
  }
}

/**
 * Makes lists comparable whatever their order: "KB, AB, " gives AB and KB, as the empty part after
 * the last comma is dropped.
 */
const partsOf = (list: string) => list.split(/, ?/).filter(Boolean).sort();

/**
 * Which phone exchanges first. Tests run with both orders, since the result must either be the
 * same or differ in a known way.
 */
const orders = [
  ['JS', 'KB'],
  ['KB', 'JS'],
];

const openReview = () => Review.open({ type: 'JobChecklist', key: JOB });

test.each(orders)(
  'a review that two colleagues begin is one, with the answers of both: %s sends first',
  async (...order) => {
    await bothWork(order, async (name) => {
      const review = await openReview();
      // Text questions are left out, as an answer of "Yes" wouldn't suit them. JS answers the
      // first of the others and KB the second, each with their name as the comment, so that both
      // answers can be recognised afterwards.
      const questions = review.questions.value.filter((question) => !isText(question));
      await review.save(questions[name === 'JS' ? 0 : 1]!, { raanswer: 'Yes', racomments: name });
    });
    const there = await device.rows('Rating', { rpidnumber: JOB, ratype: 'JobChecklist' });
    // As many different codes as rows means that no question is there twice, although both phones
    // began the review on their own.
    expect(new Set(there.map(({ racode }) => racode)).size).toBe(there.length);
    expect(there.flatMap(({ racomments }) => racomments || []).sort()).toEqual(['JS', 'KB']);
    for (const name of ['JS', 'KB']) {
      await phoneOf(name);
      const { rows } = await openReview();
      expect(rows.map(({ raid, raanswer }) => `${raid} ${raanswer}`).sort()).toEqual(
        there.map(({ raid, raanswer }) => `${raid} ${raanswer ?? ''}`).sort(),
      );
    }
  },
);

describe.each(orders)('follow-up questions go with the answer that stays: %s sends first', (...order) => {
  // Keeps the rows whose code contains "Piano", which are the question itself and its follow-up,
  // as sorted texts such as "JobPiano Yes".
  const answers = (rows: readonly { racode: string; raanswer: string }[]) =>
    rows.flatMap(({ racode, raanswer }) => (/Piano/.test(racode) ? `${racode} ${raanswer ?? ''}` : [])).sort();

  async function answer(racode: string, raanswer: string, time: string): Promise<void> {
    // The review is opened anew for each answer, so a follow-up is looked for in what the answer
    // before it has saved. A code that isn't among the questions fails the test in save().
    const review = await openReview();
    const question = review.questions.value.find(({ row }) => row.value.racode === racode)!;
    await review.save(question, { raanswer, ratime: `2030-01-01 ${time}` });
  }

  // The main answer has to come first, because the second one belongs to it.
  const sayYes = async (time: string) => {
    await answer('JobPiano', 'Yes', time);
    await answer('PianoFloors', 'Two $120', time);
  };

  test.each([
    ['a new review', false],
    ['one that both have', true],
  ])('of %s', async (_, isKnown) => {
    // KB has answered "Yes" before, and both phones know it. For JS the work is just false, so
    // that phone only exchanges.
    if (isKnown) await bothWork(order, async (name) => name === 'KB' && sayYes('07:00:00'));
    // The answers contradict each other, and that of JS is an hour later.
    await bothWork(order, (name) => (name === 'KB' ? sayYes('08:00:00') : answer('JobPiano', 'No', '09:00:00')));
    const there = answers((await device.rows('Rating', { rpidnumber: JOB, ratype: 'JobChecklist' })) as never);
    const isYes = there.includes('JobPiano Yes');
    // "Yes" must have its follow-up beside it, which makes two rows; "No" must stand alone. A "No"
    // with the floors still answered, or a "Yes" without them, would be a mixture of both phones.
    expect(there).toHaveLength(isYes ? 2 : 1);
    for (const name of ['JS', 'KB']) {
      await phoneOf(name);
      expect(answers((await openReview()).rows)).toEqual(there);
      expect(await device.pending()).toEqual([]);
    }
    // In a new review the later answer wins in both orders: 09:00 beats 08:00. For a review that
    // both had already, the test leaves open which answer stays, as long as all agree on it.
    if (!isKnown) expect(there).toEqual(['JobPiano No']);
  });
});

test('who only opens a review sends nothing', async () => {
  await openReview();
  expect(await device.pending()).toEqual([]);
});

test.each(orders)('the materials that two phones work out are one line: %s sends first', async (...order) => {
  const television = { ctype: 'Furniture', ccode: 'TV', cdesc: 'Television', cpacktypelist: 'TVBOX,,2' };
  // checkRecalc() isn't told which job to work on, so the current job is set first on each phone.
  const rebuild = async () => {
    await setCurrentRemoval(JOB);
    await remcost.checkRecalc('show', 'est', 'true');
  };
  await bothWork(order, async () => {
    await setCurrentRemoval(JOB);
    await remcost.add({ items: [television], estAct: 'E', invent: 'Y' });
    await rebuild();
  });
  // The first round ended with both televisions on both phones. Now each phone works the materials
  // out again from the same items, and this must not give a second line.
  await bothWork(order, rebuild);
  const [line, ...others] = await device.rows('Remcost', { rpidnumber: JOB, inid: 'TVBOX', rcautocreate: 'Y' });
  // Two televisions with 2 of TVBOX each make 4. The empty rest shows that there is one line, not
  // one from each phone.
  expect([line?.rcest, others]).toEqual(['4', []]);
});

/**
 * Each case has the table, its key, the cell that follows from others, its expected value, the row
 * before, and the changes of JS and KB. In the first, JS moves the start to 09:00 while KB enters
 * 17:00 and gets 9 hours from the old start; together they make 8. The third takes off the break:
 * 09:00 to 18:00 less 0.5 is 8.5. For the invoice line, 3 times 12 is 36.00. In the last, KB set
 * the hours themselves, so 5 stays although the times span 7.
 */
const corrections = [
  [
    'Remcost',
    'rcid',
    'rcact',
    '8',
    { rcstart: '08:00', rcfinish: '', rcbreaks: '0', rcact: '0' },
    { rcstart: '09:00' },
    { rcfinish: '17:00', rcact: '9' },
  ],
  [
    'Diary',
    'ddid',
    'ddhoursact',
    '8',
    { ddtime: '08:00', ddfinish: '', ddhoursact: '0' },
    { ddtime: '09:00' },
    { ddfinish: '17:00', ddhoursact: '9' },
  ],
  [
    'Remcost',
    'rcid',
    'rcact',
    '8.5',
    { rcstart: '08:00', rcfinish: '16:00', rcbreaks: '0.5', rcact: '7.5' },
    { rcstart: '09:00', rcact: '6.5' },
    { rcfinish: '18:00', rcact: '9.5' },
  ],
  [
    'Diary',
    'ddid',
    'ddhoursact',
    '9',
    { ddtime: '08:00', ddfinish: '16:00', ddhoursact: '8' },
    { ddtime: '09:00', ddhoursact: '7' },
    { ddfinish: '18:00', ddhoursact: '10' },
  ],
  [
    'Custinvd',
    'cidid',
    'cidvalue',
    '36.00',
    { cidqty: '2', cidrate: '10', cidvalue: '20' },
    { cidqty: '3', cidvalue: '30' },
    { cidrate: '12', cidvalue: '24' },
  ],
  [
    'Remcost',
    'rcid',
    'rcact',
    '5',
    { rcstart: '08:00', rcfinish: '16:00', rcact: '4' },
    { rcstart: '09:00' },
    { rcact: '5' },
  ],
] as const;

test.each(corrections.flatMap((correction) => orders.map((order) => [...correction, order] as const)))(
  'what follows from other cells of a %s is worked out from what two colleagues have corrected',
  async (table, key, result, expected, before, ofJS, ofKB, order) => {
    const row = { [key]: '90001' };
    await device.edit(table, { ...row, rpidnumber: JOB, ...before });
    // Reads from the database of the phone in use, so each phone finds its own tableID for the
    // same office key.
    const stored = async () =>
      (await database.q({ table, conditions: [{ name: key as never, op: 'key', val: '90001' }] }))[0]!;
    // No work, just the exchange that brings the new row to both phones. Without it stored() would
    // find nothing to change.
    await bothWork(order, async () => {});
    await bothWork(order, async (name) => {
      await database.save(table, { tableID: (await stored()).tableID, ...(name === 'JS' ? ofJS : ofKB) });
    });
    // The expected result comes last, so it replaces the hours or value that either phone worked
    // out from its own half of the changes.
    const both = { ...ofJS, ...ofKB, [result]: expected };
    expect(await device.rows(table, row)).toMatchObject([both]);
    for (const name of ['JS', 'KB']) {
      await phoneOf(name);
      expect(await stored()).toMatchObject(both);
      expect(await device.pending()).toEqual([]);
    }
  },
);

const LINE = '90001';
const storedLine = async () => (await remcost.getByMid(LINE))[0]!;
/**
 * The figures belong together: 8 pieces of 0.5 give the total of 4.00. The counts below all start
 * from these 8.
 */
const chairs = { riid: LINE, rctype: 'Furniture', rcinvent: 'Y', rcest: '8', rccube: '0.5', rccubetot: '4.00' };
const tape = { rcid: LINE, rctype: 'Packing', rcinvent: 'N', rcactrate: '1.9' };

/** So many taps on the chairs; a text is a figure from the keypad. */
async function count(entered: number | string): Promise<void> {
  // A number is that many single taps, upwards or downwards by its sign, and 0 does nothing. A
  // text is saved once as it stands, and the step is then not used.
  const step = Math.sign(Number(entered));
  const isTyped = typeof entered === 'string';
  for (let taps = isTyped ? 1 : Math.abs(entered); taps > 0; taps--) {
    // Read anew for every tap, because the tap before has changed the figure.
    const stored = await storedLine();
    const change = withQuantity(stored, isTyped ? entered : Number(stored.rcest) + step);
    // _counted marks the figure as a difference that can be added to a colleague's. A typed figure
    // goes without it and so replaces what was there.
    await remcost.save({ ...change, tableID: stored.tableID, ...(!isTyped && { _counted: ['rcest'] }) });
  }
}

type Count = number | string;
/**
 * Starting from 8, taps of 10 and 5 make 23 in either order. Taps of -5 and -6 would make -3, but
 * the figure stops at 1. A typed figure depends on the order: with JS first, 20 and KB's 5 taps
 * make 25; with KB first, the 20 replaces the 13 and stays 20. In the last case the 3 taps before
 * the typed 20 no longer count, so it is 20 plus KB's 4, or just 20.
 */
const counts: [JS: Count[], KB: Count[], jsFirst: string, kbFirst: string][] = [
  [[10], [5], '23', '23'],
  [[-2], [-3], '3', '3'],
  [[-5], [-6], '1', '1'],
  [['20'], [5], '25', '20'],
  [['20', 2], [5], '27', '22'],
  [[3, '20'], [5, -1], '24', '20'],
];

test.each(counts.flatMap((row) => orders.map((order) => [...row, order] as const)))(
  'taps of two colleagues on one line add up: %j and %j',
  async (ofJS, ofKB, jsFirst, kbFirst, order) => {
    await device.edit('Reminvent', { ...chairs, rpidnumber: JOB, rcinstotal: '800' });
    await bothWork(order, async () => {});
    await bothWork(order, async (name) => {
      for (const entered of name === 'JS' ? ofJS : ofKB) await count(entered);
    });
    const rcest = order[0] === 'JS' ? jsFirst : kbFirst;
    // The totals must follow the merged count: 23 pieces make 11.50 in volume and 2300 in the
    // other sum, as 8 made 4.00 and 800.
    const sums = { rcest, rccubetot: (Number(rcest) / 2).toFixed(2), rcinstotal: `${rcest}00` };
    expect(await device.rows('Reminvent', { riid: LINE })).toMatchObject([sums]);
    for (const name of ['JS', 'KB']) {
      await phoneOf(name);
      expect(await storedLine()).toMatchObject(sums);
      expect(await device.pending()).toEqual([]);
    }
  },
);

const lost = { lose: true };
const never = { down: true };
const refused = { error: 'FALSE The job is locked.' };

// All cases start from 8, with 5 taps by KB and 10 by JS, which add up to 23, or 24 with one more
// tap. In the case with 18, the figure on the phone of JS, 8 plus 10, stands as it is and KB's 5
// are not in it.
test.each([
  ['23', [lost], 0],
  ['24', [lost], 1],
  ['24', [lost, lost], 1],
  // Whether the office had the first count is not known: nothing is added twice.
  ['18', [never], 0],
  ['23', [refused], 0],
])('a count whose answer was lost is never added twice: %s after %j and %i more taps', async (rcest, mishaps, more) => {
  await device.edit('Reminvent', { ...chairs, rpidnumber: JOB });
  await bothWork(['JS', 'KB'], async () => {});
  await phoneOf('KB');
  // KB's taps stay unsent until the loop at the end, so the office first hears of the count from
  // JS, with the mishaps.
  await count(5);
  await phoneOf('JS');
  await count(10);
  for (const mishap of mishaps) {
    // The news that are asked for first come through.
    await device.misbehave({ slow: 1 });
    await device.misbehave(mishap);
    // The send must report failure, even where the office did receive the count and just its
    // answer was lost.
    expect(await device.send({ rpidnumber: JOB })).toBe(false);
  }
  await count(more);
  // KB has a second turn in order to hear what JS sends after KB's first.
  for (const name of ['KB', 'JS', 'KB']) {
    await phoneOf(name);
    await exchange();
    await exchange();
  }
  expect(await device.rows('Reminvent', { riid: LINE })).toMatchObject([{ rcest }]);
  for (const name of ['JS', 'KB']) {
    await phoneOf(name);
    expect(await storedLine()).toMatchObject({ rcest });
  }
});

test('what is tapped while a count is on its way is added once', async () => {
  await device.edit('Reminvent', { ...chairs, rpidnumber: JOB });
  await bothWork(['JS', 'KB'], async () => {});
  await phoneOf('JS');
  await count(2);
  // Not awaited on purpose: the 30 taps below are saved while this request is under way. Its
  // answer must neither wipe them out nor make the first 2 count again, so 8 + 2 + 30 gives 40.
  const sending = device.send({ rpidnumber: JOB });
  for (let taps = 0; taps < 30; taps++) await count(1);
  await sending;
  for (let round = 0; round < 2; round++) await exchange();
  expect(await device.rows('Reminvent', { riid: LINE })).toMatchObject([{ rcest: '40' }]);
  expect(await storedLine()).toMatchObject({ rcest: '40' });
});

/**
 * How often each quantity is tapped; those left out are not touched.
 */
type Taps = Partial<Record<Quantity, number>>;

/** Est, Extra, Out, Used, Returned, and the price. */
const materialCounts: [before: string, JS: Taps, KB: Taps, after: string][] = [
  ['0 4 4 4 0 7.60', { rcact: 5 }, { rcact: 3 }, '0 12 12 12 0 22.80'],
  ['10 0 10 4 6 7.60', { rcact: 5 }, { rcact: 3 }, '10 2 12 12 0 22.80'],
  ['5 0 5 0 0 9.50', { rcest: 2 }, { rcest: 1 }, '8 0 8 0 0 15.20'],
  ['5 0 5 0 0 9.50', { rcunits: 1 }, { rcunits: 1 }, '5 0 3 0 2 9.50'],
];

test.each(materialCounts.flatMap((row) => orders.map((order) => [...row, order] as const)))(
  'of materials, what two colleagues have taken and used adds up, with the price: %s, %o and %o',
  async (before, ofJS, ofKB, after, order) => {
    const columns = [...quantityColumns, 'rcprice'] as const;
    // Pairs the figures of the text with the columns by their place, so the order of
    // quantityColumns must be the one in which the cases are written.
    const cells = Object.fromEntries(before.split(' ').map((text, place) => [columns[place], text]));
    await device.edit('Remcost', { ...tape, ...cells, rpidnumber: JOB });
    const stored = async () => (await remcost.get({ rp: JOB, rcid: LINE }))[0]!;
    await bothWork(order, async () => {});
    await bothWork(order, async (name) => {
      // Each tap works on the row as the tap before left it; with one row for all taps, the
      // earlier ones would be lost.
      for (const [column, taps] of Object.entries(name === 'JS' ? ofJS : ofKB))
        for (let tap = 0; tap < taps; tap++) await editValues((await stored()) as never, column as Quantity);
    });
    const textOf = (row: object) => columns.map((column) => (row as Record<string, string>)[column]).join(' ');
    expect((await device.rows('Remcost', { rcid: LINE })).map(textOf)).toEqual([after]);
    for (const name of ['JS', 'KB']) {
      await phoneOf(name);
      expect(textOf(await stored())).toBe(after);
      expect(await device.pending()).toEqual([]);
    }
  },
);

/**
 * The new name takes the place of the old one in the list, so the check keeps its number.
 */
const rename = (names: readonly string[], from: string, to: string) =>
  remcost.setCheckTypes(names.map((name) => (name === from ? to : name)).join(), JOB);
const add = (names: readonly string[], name: string) => remcost.setCheckTypes([...names, name].join(), JOB);
/**
 * Checks are numbered from 1, hence the index plus one. The name has to be in the list that is
 * passed.
 */
const remove = (names: readonly string[], name: string) => remcost.deleteCheckType(names, JOB, names.indexOf(name) + 1);

/**
 * Sorted by rcid, so that a place in this list means the same piece on both phones.
 */
const pieces = () => remcost.get({ rp: JOB, estAct: 'A', reminvent: 'Y', type: 'Furniture' }, { order: 'rcid' });
const namesNow = async () => (await remcost.getCheckTypes(JOB)).split(',');
/**
 * The number of the check is looked up in the list of this moment, since it moves when a check
 * before it is deleted. With "Loading,Delivery", Delivery is 2; once Loading is gone, it is 1.
 */
const tick = async (check: string, place: number) => {
  const names = await namesNow();
  const { tableID } = (await pieces())[place]!;
  await remcost.checked({ id: tableID, checked: 'N' }, { num: names.indexOf(check) + 1, typeAll: names.join() });
};

/** The office, and both phones, with these two checks alone. */
async function beginChecks(): Promise<void> {
  await phoneOf('JS');
  // The loop goes through the names as they were at the start, but each removal gets the current
  // list, because the numbers move up after every one. A job without checks gives one empty name,
  // which is skipped.
  for (const name of await namesNow()) if (name) await remove(await namesNow(), name);
  await remcost.setCheckTypes('Loading,Delivery', JOB);
  await tick('Loading', 0);
  await tick('Delivery', 4);
  await bothWork(['JS', 'KB'], async () => {});
}

/** The places of the pieces that each check has found. */
async function found(): Promise<Record<string, number[]>> {
  const [names, rows] = [await namesNow(), await pieces()];
  // Every piece carries the full list of checks, and all of them must have the same one, or the
  // numbered columns would mean different checks from piece to piece.
  expect(new Set(rows.map(({ rcmarktypeall }) => rcmarktypeall))).toEqual(new Set([names.join()]));
  // Reads the column that belongs to the number of each check, so a mark that had ended up under
  // another number would show under the wrong name.
  const marks = names.map((check, n) => [
    check,
    rows.flatMap((row, place) => (row[markColumns(n + 1).off] === 'Y' ? place : [])),
  ]);
  return Object.fromEntries(marks);
}

type CheckWork = [check: string, pieces: number[], change?: (names: readonly string[]) => Promise<unknown>];

/**
 * Each case has the work of JS, that of KB, and the places expected under each check. All start
 * with piece 0 ticked under Loading and piece 4 under Delivery. In the second case JS deletes
 * Loading, which makes Delivery number 1, while KB ticks piece 2 when Delivery is still number 2;
 * all three marks must end up under Delivery. In the third, Loading comes back because KB has
 * worked in it, and keeps its earlier mark on piece 0.
 */
const checkWork: [string, CheckWork, CheckWork, Record<string, number[]>][] = [
  [
    'both add a check',
    ['Store', [1, 2], (names) => add(names, 'Store')],
    ['Van 2', [2, 3], (names) => add(names, 'Van 2')],
    { Loading: [0], Delivery: [4], Store: [1, 2], 'Van 2': [2, 3] },
  ],
  [
    'one deletes a check, the other works in the next',
    ['Delivery', [1], (names) => remove(names, 'Loading')],
    ['Delivery', [2]],
    { Delivery: [1, 2, 4] },
  ],
  [
    'one deletes the check in which the other works',
    ['Delivery', [1], (names) => remove(names, 'Loading')],
    ['Loading', [2]],
    { Loading: [0, 2], Delivery: [1, 4] },
  ],
  [
    'one names the check anew in which the other works',
    ['Arrival', [1], (names) => rename(names, 'Delivery', 'Arrival')],
    ['Delivery', [2]],
    { Loading: [0], Arrival: [1, 2, 4] },
  ],
  [
    'one deletes a check, the other adds one',
    ['Delivery', [1], (names) => remove(names, 'Loading')],
    ['Store', [2, 3], (names) => add(names, 'Store')],
    { Delivery: [1, 4], Store: [2, 3] },
  ],
];

test.each(checkWork.flatMap((work) => orders.map((order) => [...work, order] as const)))(
  'marks stay under their check: %s',
  async (_, ofJS, ofKB, expected, order) => {
    await beginChecks();
    await bothWork(order, async (name) => {
      const [check, places, change] = name === 'JS' ? ofJS : ofKB;
      // The change of the list comes before the ticks, as these may belong to a check that it adds
      // or renames.
      await change?.(await namesNow());
      for (const place of places) await tick(check, place);
    });
    for (const name of ['JS', 'KB']) {
      await phoneOf(name);
      expect(await device.pending()).toEqual([]);
      expect(await found()).toEqual(expected);
    }
  },
);

// The two checks from the start and five from each phone are 12, and a job keeps 10, so two have
// to go. They come from the phone that sends last. If just its fifth has a tick, the fourth and
// third go; if all five have one, the fifth and fourth go, and the notice adds ": 1" to each.
test.each(
  orders.flatMap(
    (order) =>
      [
        [[5], ['4', '3'], order],
        [[1, 2, 3, 4, 5], ['5: 1', '4: 1'], order],
      ] as const,
  ),
)(
  'of more checks than a job can have, the last without ticks give way, and the user reads which: %s',
  async (ticked, gone, order) => {
    await beginChecks();
    const told: unknown[] = [];
    const stop = events.on('notice', ({ params }) => told.push(params));
    await bothWork(order, async (name) => {
      for (const n of [1, 2, 3, 4, 5]) await add(await namesNow(), `${name}${n}`);
      for (const n of ticked) await tick(`${name}${n}`, 0);
    });
    stop();
    const [first, late] = order;
    // One notice in all, with a line for each check that was dropped.
    expect(told).toEqual([gone.map((check) => `${JOB}, ${late}${check}`).join('\n')]);
    for (const name of order) {
      await phoneOf(name);
      const checks = await found();
      expect(Object.keys(checks)).toHaveLength(10);
      expect(checks).toMatchObject({ Loading: [0], Delivery: [4], [`${first}5`]: [0] });
      // The late phone's fourth check goes in both cases, and its absence is checked on both
      // phones.
      expect(Object.keys(checks)).not.toContain(`${late}4`);
    }
  },
);

const picks = { AB: { ctype: 'Labour', cshort: 'AB' }, KB: { ctype: 'Labour', cshort: 'KB' } };
const book = async (entry: Diary, name: keyof typeof picks) =>
  database.save('Diary', await withResources(entry, [picks[name] as Code]));
/**
 * noteBefore() gets the entry as it was and has to finish before the save, so that the change can
 * later be told from what a colleague has added to the same list.
 */
const scan = (entry: Diary, code: string) =>
  noteBefore([entry], ['dddebrief']).then(() =>
    diary.save({ tableID: entry.tableID, dddebrief: withScan(entry.dddebrief, '2026-01-01', code) }),
  );
/**
 * The second argument is the list that remains, not who goes: with "JS" for "JS,PL", it is PL who
 * is taken off.
 */
const takeOff = (entry: Diary, ddlabact: string) =>
  noteBefore([entry], ['ddlabact']).then(() => diary.save({ tableID: entry.tableID, ddlabact }));

type EntryWork = (entry: Diary) => Promise<unknown>;

test.each(
  (
    [
      ['both book somebody', (e) => book(e, 'AB'), (e) => book(e, 'KB'), { ddlabact: ['AB', 'JS', 'KB', 'PL'] }],
      ['one takes off, one books', (e) => takeOff(e, 'JS'), (e) => book(e, 'KB'), { ddlabact: ['JS', 'KB'] }],
      [
        'both scan',
        (e) => scan(e, '7'),
        (e) => scan(e, '8'),
        { dddebrief: ['7', '8', 'Late. Erroneous Scans: Date: 2026-01-01 : 5'] },
      ],
    ] as [string, EntryWork, EntryWork, Record<string, string[]>][]
  ).flatMap((work) => orders.map((order) => [...work, order] as const)),
)('an entry keeps what two colleagues add to one of its lists: %s', async (_, ofJS, ofKB, expected, order) => {
  const before = { ddlabact: 'JS,PL', dddebrief: 'Late. Erroneous Scans: Date: 2026-01-01 : 5, ' };
  await device.edit('Diary', { ddid: '90003', rpidnumber: JOB, ...before });
  const stored = async () =>
    (await database.q({ table: 'Diary', conditions: [{ name: 'ddid', op: 'key', val: '90003' }] }))[0]!;
  await bothWork(order, async () => {});
  // Each phone starts from its own stored entry with the same lists, so neither change contains
  // the other's.
  await bothWork(order, async (name) => (name === 'JS' ? ofJS : ofKB)(await stored()));
  const [there] = await device.rows('Diary', { ddid: '90003' });
  const listed = (row: object) =>
    Object.fromEntries(Object.keys(expected).map((cell) => [cell, partsOf((row as Record<string, string>)[cell]!)]));
  expect(listed(there!)).toEqual(expected);
  for (const name of ['JS', 'KB']) {
    await phoneOf(name);
    // The office was compared by the parts of its lists, in any order. The phones must have
    // exactly the text that the office has.
    expect(await stored()).toMatchObject(Object.fromEntries(Object.keys(expected).map((cell) => [cell, there![cell]])));
    expect(await device.pending()).toEqual([]);
  }
});

const labelled = (rcdesc: string, rcno: string) =>
  addChair(`n-${rcdesc}`, { rcactuals: 'A', rcno, rcto: 'Residence', rcdesc });
/**
 * Finds the piece by the client id that labelled() gave it, which is the same on both phones,
 * unlike the tableID.
 */
const renumber = async (rcdesc: string, rcno: string) => {
  const [piece] = (await remcost.get({ rp: JOB })).filter(({ rcunique }) => rcunique === `n-${rcdesc}`);
  await remcost.save({ tableID: piece!.tableID, rcno });
};
/**
 * Both phones write the same person for the same diary entry, but each line has a random client
 * id, so the office can't take them for one line.
 */
const bookAnn = () =>
  database.save('Remcost', {
    rpidnumber: JOB,
    rctype: 'Labour',
    rcdesc: 'Ann Brown',
    inid: 'AB',
    ddid: '90004',
    rcunique: crypto.randomUUID(),
  });
const bothNumbers = [`${JOB}, 77: Desk / Piano`, `${JOB}, 77: Piano / Desk`];

// The pieces with one barcode have different numbers, 801 and 802, so it is the barcode alone that
// makes them clash. The last case makes the same booking on both phones and ignores the piece.
test.each<[string, (piece: string) => Promise<unknown>, string[]]>([
  ['two pieces that got one number', (piece) => labelled(piece, '77'), bothNumbers],
  [
    'two pieces that got one barcode',
    (piece) =>
      addChair(`b-${piece}`, {
        rcactuals: 'A',
        rcno: piece === 'Desk' ? '801' : '802',
        rcbarcode: '77',
        rcdesc: piece,
      }),
    bothNumbers,
  ],
  ['two pieces to which one number was moved', (piece) => renumber(piece, '77'), bothNumbers],
  ['the lines of somebody who was booked twice', bookAnn, [`${JOB}: Ann Brown`, `${JOB}: Ann Brown`]],
])('%s on two phones are named on both, once', async (what, work, expected) => {
  // Only pieces that are moved must exist on both phones beforehand, with 71 and 72 as their
  // numbers. The test knows this case by the word in its title, so a new title without it would
  // leave renumber() with nothing to find.
  if (what.includes('moved')) {
    await phoneOf('JS');
    await labelled('Piano', '71');
    await labelled('Desk', '72');
    await bothWork(['JS', 'KB'], async () => {});
  }
  const told: unknown[] = [];
  const stop = events.on('notice', ({ params }) => told.push(params));
  await bothWork(['JS', 'KB'], (name) => work(name === 'JS' ? 'Piano' : 'Desk'));
  stop();
  // Two notices in all, one from each phone, although each exchanges three times: the later turns
  // must not repeat them.
  expect(told.sort()).toEqual(expected);
});

test.each([
  ['gives his work to a colleague', { ddassigned: 'AB', ddlabact: 'AB' }],
  ['deletes the entry', { deleted: 'Y' }],
])(
  'who is taken off a job hears of it when the office %s, also if he asks for his diary himself',
  async (_, change) => {
    // The entry is for tomorrow, inside the range from today to the day after tomorrow that
    // refresh() asks for.
    const entry = { ddid: '90002', rpidnumber: JOB, dddiary: 'O', dddateiso: dates.toIso(dates.inDays(1)) };
    await device.edit('Diary', { ...entry, ddassigned: 'KB' });
    await phoneOf('KB');
    const [start, end] = [dates.toIso(), dates.toIso(dates.inDays(2))];
    const refresh = () => sync.ask({ start, end, username: '', diary: '', silent: true }, 'alone');
    const heard = vi.fn();
    const stop = events.on('assignmentsChanged', heard);
    // The first request brings the entry while it is still KB's. That is no loss of work, so no
    // event may come yet.
    await refresh();
    expect(heard).not.toHaveBeenCalled();
    await device.edit('Diary', { ddid: '90002', ...change });
    // The second request finds nothing new, and so must not raise the event again.
    for (const __ of [1, 2]) await refresh();
    stop();
    expect(heard).toHaveBeenCalledOnce();
  },
);

// The row with the lowest id stays and takes over what the others have. The answer is "Yes" from
// 91003, which is a day later than the "No", and both comments are kept, one to a line. Of the
// materials, the extra 2 are taken over from the second line, but the estimate stays 5 and doesn't
// become 10.
test('sets that were doubled already become one on every phone and in the office, and no answer is lost', async () => {
  const question = { rpidnumber: JOB, ratype: 'JobChecklist', racode: 'OLD1', ratime: '2026-01-01 08:00:00' };
  const tape = { rpidnumber: JOB, rctype: 'Packing', inid: 'TAPE', rcautocreate: 'Y', rcest: '5' };
  await device.edit('Rating', [
    { ...question, raid: '91001', racomments: 'Keys at No. 5' },
    { ...question, raid: '91002', raanswer: 'No' },
    { ...question, raid: '91003', raanswer: 'Yes', ratime: '2026-01-02 08:00:00', racomments: 'Ring twice' },
  ]);
  await device.edit('Remcost', [
    { ...tape, rcid: '91001', rcunique: 'm-1' },
    { ...tape, rcid: '91002', rcunique: 'm-2', rcextra: '2' },
  ]);
  // Nobody changes anything here: the exchanges alone must bring the doubled rows together.
  await bothWork(['JS', 'KB'], async () => {});
  const answer = { raid: '91001', raanswer: 'Yes', racomments: 'Keys at No. 5\nRing twice' };
  const line = { rcid: '91001', rcest: '5', rcextra: '2' };
  expect(await device.rows('Rating', { racode: 'OLD1' })).toMatchObject([answer]);
  expect(await device.rows('Remcost', { inid: 'TAPE', rcautocreate: 'Y' })).toMatchObject([line]);
  for (const name of ['JS', 'KB']) {
    await phoneOf(name);
    const is = (column: string, val: string) => [{ name: column as never, op: 'eq', val }] as const;
    expect(await database.q({ table: 'Rating', conditions: is('racode', 'OLD1') })).toMatchObject([answer]);
    const materials = await database.q({ table: 'Remcost', conditions: is('inid', 'TAPE') });
    expect(materials.filter(({ rcautocreate }) => rcautocreate === 'Y')).toMatchObject([line]);
    expect(await device.pending()).toEqual([]);
  }
});
