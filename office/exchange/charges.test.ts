import { expect, test } from 'vitest';
import { account, load } from '#forms/account/accountList';
import { addCharge } from '#forms/account/lines/addLines';
import { custinvh } from '#records/account/custinvh';
import { startWork } from './testDevice';

/** It has no invoice yet. */
const JOB = 'R10267';

const device = await startWork(JOB);

const charge = (cdesc: string) => addCharge([{ ccode: cdesc, cdesc, cdisplaycode: 'I' }]);

test('what is charged while the first charge of a job is on its way stands beside it, here and at the office', async () => {
  Object.assign(account, { job: JOB, isCosting: false });
  await load();
  await charge('Piano');
  device.beforeAnswer(() => charge('Packing'));
  expect(await device.send()).toBe(true);
  await charge('Storage');
  expect(await device.send()).toBe(true);
  expect(await device.pending()).toEqual([]);
  const invoices = await custinvh.get({ rpidnumber: JOB });
  expect(invoices).toHaveLength(1);
  const { ciinv } = invoices[0]!;
  const own = ['Piano', 'Packing', 'Storage'].map((ciddesc) => ({ ciinv, ciddesc }));
  expect(account.charges).toMatchObject(own);
  expect(await device.rows('Custinvh', { rpidnumber: JOB })).toMatchObject([{ ciinv }]);
  expect(await device.rows('Custinvd', { rpidnumber: JOB })).toMatchObject(own);
});
