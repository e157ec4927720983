import { beforeEach, expect, test } from 'vitest';
import { database } from '#database/database';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type CodeRow } from '#session/rows';
import { custcon } from './custcon';
import { removal } from './removal';

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  fillCodes([blankRow<CodeRow>({ ctype: 'SysParam', ccode: 'UpliftName', cvalue: 'Collection' })]);
});

const job = { rnumber: '1234', rlast: 'Old', rtitle: 'Dr', remail: 'old@example.com', rtname: 'Old/' };

test.each([
  [
    { cctype: 'Collection', ccname: 'Hill', ccfirst: 'Jo', ccadd1: '1 High St' },
    { rname: 'Hill/Dr Jo', rlast: 'Hill', rfadd1: '1 High St', remail: 'old@example.com', rtname: 'Old/' },
  ],
  [
    { cctype: 'Delivery', ccname: 'Hill', ccemail: 'jo@example.com' },
    { rtname: 'Hill/', rtemail: 'jo@example.com' },
  ],
  [{ cctype: 'Uplift 2', ccname: 'Hill' }, job],
])('the contact %j stands in its job afterwards', async (contact, expected) => {
  await removal.save(job);
  const [tableID] = await custcon.save({ ...contact, rpidnumber: '1234' });
  await custcon.updateAddress({ tableID });
  expect(await removal.getByRp('1234')).toMatchObject([expected]);
});

test('an edited contact counts as it stands in the editor', async () => {
  await removal.save(job);
  const [tableID] = await custcon.save({ cctype: 'Delivery', rpidnumber: '1234', ccadd1: 'before' });
  await custcon.updateAddress({ tableID, cctype: 'Delivery', ccadd1: 'after' }, true);
  expect(await removal.getByRp('1234')).toMatchObject([{ rtadd1: 'after' }]);
});

test('what is removed from a contact is removed from its job, but never the last name', async () => {
  await removal.save({ ...job, rfirst: 'Ann', rfadd1: '1 High St', rfcountry: 'Peru' });
  const [tableID] = await custcon.save({ cctype: 'Collection', rpidnumber: '1234', cctitle: 'Dr' });
  await custcon.updateAddress({ tableID, ccname: '', ccfirst: '', ccadd1: '', ccemail: '', cccountry: 'Chile' }, true);
  expect(await removal.getByRp('1234')).toMatchObject([
    { rlast: 'Old', rfirst: '', rname: 'Old/Dr', rfadd1: '', remail: '', rfcountry: 'Chile' },
  ]);
});

test("what is changed in the job's own address stands in its contact too", async () => {
  await removal.save(job);
  const contact = { rpidnumber: '1234', cctitle: 'Mr', ccname: 'Old', ccfullname: 'Mr Old', ccadd1: 'before' };
  await custcon.save(['Collection', 'Delivery', 'Storage'].map((cctype) => ({ ...contact, cctype })));
  const [stored] = await removal.getByRp('1234');
  const contacts = await custcon.get({ rp: stored!.rnumber });
  await custcon.save(custcon.followJob(contacts, { rfadd1: 'after', remail: '', rtname: 'Lee Ltd', rkgs: '5' }));
  expect(await custcon.get({ rp: '1234' })).toMatchObject([
    { ...contact, ccadd1: 'after' },
    { ...contact, cctitle: '', ccname: 'Lee Ltd', ccfullname: 'Lee Ltd' },
    contact,
  ]);
});

test("a title that is taken off the destination's contact goes from the job's name for it too", async () => {
  await removal.save({ ...job, rtname: 'Lee/Mr Ann' });
  const contact = { cctype: 'Delivery', rpidnumber: '1234', ccname: 'Lee', ccfirst: 'Ann', cctitle: '' };
  const [tableID] = await custcon.save(contact);
  await custcon.updateAddress({ tableID, cctitle: '' }, true);
  expect(await removal.getByRp('1234')).toMatchObject([{ rtname: 'Lee/Ann' }]);
});

test.each([
  ['Delivery', ['Uplift', 'Delivery', 'Delivery 2'], 'Delivery 3'],
  ['Delivery', [], 'Delivery'],
  ['delivery', ['Delivery'], 'delivery 2'],
])('the next %s after %j is %s', (type, types, next) => {
  expect(
    custcon.nextType(
      type,
      types.map((cctype) => ({ cctype })),
    ),
  ).toBe(next);
});
