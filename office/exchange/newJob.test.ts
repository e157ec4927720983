import { setTimeout as wait } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { syncWorker } from '#core/sync/sync';
import { database } from '#database/database';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import { events } from '#session/events';
import { addChair, jobOf, lineOf, startWork } from './testDevice';

const device = await startWork();

test('a job made on the device goes whole, and all that belongs to it follows to its new number', async () => {
  const temporary = '999999';
  const [tableID] = await database.save('Removal', {
    rnumber: temporary,
    rnum: temporary,
    rlast: 'Moreau',
    rfadd1: '1 Pier',
  });
  await database.save('Removal', { tableID, rtadd1: '2 Pier' });
  const early = await addChair('u-5', { rpidnumber: temporary });
  const photo = { rpidnumber: temporary, fifilename: `${temporary}-1.jpg`, fidata: 'AAAA' };
  const [file] = await database.save('File', photo);
  current.removal = await jobOf(temporary);
  await device.misbehave({ slow: 150 });
  const sending = device.send();
  await wait(100);
  const late = await addChair('u-6', { rpidnumber: temporary });
  expect(await sending).toBe(true);

  const number = current.removal.rnumber;
  expect(number).toMatch(/^R/);
  expect(await jobOf(number)).toMatchObject({ tableID, rlast: 'Moreau' });
  for (const id of [early, late]) expect(await lineOf(id)).toMatchObject({ rpidnumber: number });
  expect((await device.pending()).map(({ stable, sid, sfk }) => [stable, sid, sfk])).toEqual([
    ['File', String(file), number],
    ['Remcost', String(late), number],
  ]);
  await device.send();
  await device.send({ fileSync: true });
  expect(await device.rows('Removal', { rlast: 'Moreau' })).toMatchObject([
    { rnumber: number, rfadd1: '1 Pier', rtadd1: '2 Pier' },
  ]);
  expect(await device.rows('Reminvent', { rpidnumber: number })).toHaveLength(2);
  expect(await device.rows('File', { fifilename: `${number}-1.jpg` })).toMatchObject([{ rpidnumber: number }]);
});

test('a screen opened before a job got its number goes on with the same job', async () => {
  const first = '999999';
  const [tableID] = await database.save('Removal', { rnumber: first, rnum: first, rlast: 'Moreau' });
  const [entry] = await database.save('Diary', { rpidnumber: first, dddesc: 'Survey' });
  const [item] = await database.save('Custcon', { rpidnumber: first, ccname: 'Moreau' });
  const [job] = await removal.getByRp(first);
  const [contact] = await database.q({ table: 'Custcon', conditions: [{ name: 'tableID', op: 'key', val: item }] });
  current.removal = job!;
  current.diary = (await database.q({ table: 'Diary', conditions: [{ name: 'tableID', op: 'key', val: entry }] }))[0]!;
  await syncWorker('ChatSync', 'now');

  const number = current.removal.rnumber;
  expect(number).toMatch(/^R/);
  expect(current.diary).toMatchObject({ tableID: entry, rpidnumber: number });
  await database.save('Custcon', { ...contact, ccname: 'Moreau-Blanc' });
  await database.save('Removal', { ...job, rtadd1: '2 Pier' });
  const answered = { ccid: expect.stringMatching(/\d/), rpidnumber: number, ccname: 'Moreau-Blanc' };
  expect(
    await database.q({ table: 'Custcon', conditions: [{ name: 'rpidnumber', op: 'key', val: first }] }),
  ).toMatchObject([answered]);
  expect(await removal.getByRp(first)).toMatchObject([{ tableID, rnumber: number, rnum: number.slice(1) }]);
  expect((await removal.getNewJobs()).map(({ rnum }) => rnum)).toEqual([first]);
  expect(await device.send({ rp: first })).toBe(true);
  expect(await device.pending()).toEqual([]);
});

test('two jobs that began under the same number keep an invoice each', async () => {
  const [rnumber, ciinv] = ['999999', 'ZZZZZ999999'];
  for (const rlast of ['Adler', 'Berg']) {
    events.emit('sessionReset');
    await database.save('Removal', { rnumber, rnum: rnumber, rlast });
    await database.save('Custinvh', { ciinv, rpidnumber: rnumber, cihname: rlast });
    await database.save('Custinvd', { ciinv, rpidnumber: rnumber, ciddesc: rlast });
    expect(await device.send()).toBe(true);
  }
  for (const name of ['Adler', 'Berg']) {
    const [job] = await device.rows('Removal', { rlast: name });
    const own = [{ rpidnumber: job?.rnumber, ciinv: `ZZZZZ${job?.rnumber}` }];
    const conditions = [{ name: 'rpidnumber', op: 'key', val: job?.rnumber }] as const;
    expect(await device.rows('Custinvh', { cihname: name })).toMatchObject(own);
    expect(await device.rows('Custinvd', { ciddesc: name })).toMatchObject(own);
    expect(await database.q({ table: 'Custinvh', conditions })).toMatchObject(own);
    expect(await database.q({ table: 'Custinvd', conditions })).toMatchObject(own);
  }
});
