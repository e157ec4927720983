import { expect, test } from 'vitest';
import { file } from '#records/files/file';
import { custcon } from '#records/jobs/custcon';
import { bothWork, device, exchange, orders, phoneOf } from './bothPhones';
import { JOB } from './testDevice';

const streets: Record<string, string> = { KB: '1 Red Lane', JS: '9 Blue Road' };

test.each(orders)('an address that %s and %s add under one name gets its own, with its photos', async (...order) => {
  await bothWork(order, async (name) => {
    const about = { rpidnumber: JOB, cctype: 'Storage 2', cctype1: 'Addresses', ccisdsp: 'N' };
    await custcon.save([{ ...about, ccadd1: streets[name], ccsuburb: 'Westerby' }]);
    const photo = file.create({ rp: JOB, table: 'removal', ref: 'Storage 2', desc: name, b64: btoa(name) });
    await file.save(photo);
  });
  for (const name of [...order, ...order]) {
    await phoneOf(name);
    expect(await device.send({ fileSync: true })).toBe(true);
    await exchange();
  }
  for (const name of order) {
    await phoneOf(name);
    const added = (await custcon.get({ rp: JOB })).filter(({ ccadd1 }) => Object.values(streets).includes(ccadd1));
    expect(added.map(({ cctype }) => cctype).sort()).toEqual(['Storage 2', 'Storage 3']);
    const photos = [...(await file.getLabels()), ...(await device.rows('File', { rpidnumber: JOB }))];
    const ofAdded = photos.flatMap(({ fidesc = '', firef }) => (fidesc in streets ? [[fidesc, firef]] : []));
    expect(ofAdded.length).toBeGreaterThan(2);
    for (const [by = '', firef] of ofAdded)
      expect(firef).toBe(added.find(({ ccadd1 }) => ccadd1 === streets[by])?.cctype);
  }
});
