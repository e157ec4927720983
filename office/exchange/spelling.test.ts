/*
 * Checks that the device's rows keep their job, answers and marks when the office writes its
 * replies in another manner, for example with job numbers in small letters. The tests choose a
 * manner with `device.misbehave`, exchange data, and compare the device's rows with an earlier
 * state or with the office's own rows.
 */
import { expect, test } from 'vitest';
import { database } from '#database/database';
import { remcost } from '#records/items/remcost';
import { spellings } from '../misbehave';
import { addChair, JOB, lineOf, startWork } from './testDevice';

const device = await startWork(JOB);

/**
 * Returns one job number for each row, sorted so that the order of the rows doesn't matter. A lost
 * row, a duplicate or a job number in other letters all make the list differ.
 */
const jobsOf = async (table: 'Remcost' | 'Diary' | 'Rating') => {
  const rows = await database.q({ table, fields: ['rpidnumber'] });
  return rows.map(({ rpidnumber }) => rpidnumber).sort();
};

// Each key of `spellings` is a test of its own, so a manner added there is covered without a
// change here.
test.each(Object.keys(spellings) as (keyof typeof spellings)[])(
  'what this device has stays itself when the office writes %s',
  async (manner) => {
    const review = { rpidnumber: JOB, ratype: 'JobChecklist' };
    await database.save('Rating', [
      { ...review, racode: 'JobPiano', raanswer: 'Yes' },
      { ...review, racode: 'PianoFloors', raanswer: '120' },
    ]);
    // The mark contains letters as well as digits, so a change of case would alter it.
    const id = await addChair('0b7f2c1e-5a50-4a0e-9c52-0d7a3f5be001');
    await remcost.setCheckTypes('Loading,Delivery', JOB);
    const before = await Promise.all((['Remcost', 'Diary', 'Rating'] as const).map(jobsOf));
    await device.misbehave({ manner, times: 99 });
    // The text differs in each round, so there is something to send each time. The last round
    // empties the field. The edit at the office after each send gives the next round something to
    // receive.
    for (const rccomments of ['Scratched', 'Loose leg', '']) {
      await database.save('Remcost', { tableID: id, rccomments });
      await remcost.checked({ id, checked: 'N' }, { num: 1, typeAll: 'Loading,Delivery' });
      expect(await device.send({ rpidnumber: JOB })).toBe(true);
      await device.edit('Removal', { rnumber: JOB, rsmspecial: rccomments });
    }
    expect(await Promise.all((['Remcost', 'Diary', 'Rating'] as const).map(jobsOf))).toEqual(before);
    expect(await remcost.getCheckTypes(JOB)).toBe('Loading,Delivery');
    expect(await device.rows('Rating', { racode: 'PianoFloors' })).toMatchObject([{ raanswer: '120' }]);
    expect(await lineOf(id)).toMatchObject({ rpidnumber: JOB, rcmarkoff1: 'Y' });
  },
);

test('a piece whose answer was lost is known by its mark, in whatever letters it returns', async () => {
  await device.misbehave({ lose: true });
  const id = await addChair('0b7f2c1e-5a50-4a0e-9c52-0d7a3f5be002');
  await device.send();
  // Counted after the lost answer and before the second sending. If the returning piece were not
  // matched by its mark, the count would grow by one.
  const count = await database.recordCount('Remcost');
  await device.misbehave({ manner: 'keys, answers and checks in its own letters', times: 9 });
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  expect(await database.recordCount('Remcost')).toBe(count);
  expect((await lineOf(id))?.riid).toMatch(/\d/);
});

test('a job that comes in small letters is the one that the diary names', async () => {
  const { length } = await device.rows('Reminvent', { rpidnumber: JOB });
  // Only the device loses the job and its lines. The office keeps them, and `length` says how many
  // inventory lines must come back under `JOB` in its usual letters.
  await database.q({ table: 'Removal' }).then((jobs) => database.del('Removal', jobs[0]!.tableID, { bypass: true }));
  await database
    .q({ table: 'Remcost' })
    .then((rows) => Promise.all(rows.map(({ tableID }) => database.del('Remcost', tableID, { bypass: true }))));
  await device.misbehave({ manner: 'job numbers in small letters', times: 9 });
  expect(await device.ask({ number: JOB })).toMatchObject({ outcome: 'done' });
  expect(await remcost.get({ rp: JOB, reminvent: 'Y' })).toHaveLength(length);
});

test('a colleague’s choice in capitals is the one to choose from, his text stays', async () => {
  const review = { rpidnumber: JOB, ratype: 'JobChecklist' };
  // Both answers arrive as 'YES'. For 'JobPiano' it becomes the choice 'Yes', while for 'DayNotes'
  // it is free text and must stay as written.
  await device.edit('Rating', [
    { ...review, raid: '991', racode: 'JobPiano', raanswer: 'YES' },
    { ...review, raid: '992', racode: 'DayNotes', raanswer: 'YES' },
  ]);
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  const rows = await database.q({ table: 'Rating', conditions: [{ name: 'raid', op: 'in', val: ['991', '992'] }] });
  expect(rows.map(({ racode, raanswer }) => [racode, raanswer]).sort()).toEqual([
    ['DayNotes', 'YES'],
    ['JobPiano', 'Yes'],
  ]);
});
