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

test('a contact without them leaves its job its e-mail, its names and its country', async () => {
  const stands = { ...job, rfirst: 'Ann', rname: 'Old, Ann', rfcountry: 'Peru' };
  await removal.save(stands);
  const [tableID] = await custcon.save({ cctype: 'Collection', rpidnumber: '1234', cctitle: 'Dr' });
  const edited = { tableID, ccname: '', ccfirst: '', ccadd1: '1 High St', ccemail: '', cccountry: 'Chile' };
  await custcon.updateAddress(edited, true);
  expect(await removal.getByRp('1234')).toMatchObject([{ ...stands, rfadd1: '1 High St' }]);
});

test("what is changed in the job's own address stands in its contact too", async () => {
  const contact = { rpidnumber: '1234', cctitle: 'Mr', ccname: 'Old', ccfullname: 'Mr Old', ccadd1: 'before' };
  await custcon.save(['Collection', 'Delivery', 'Storage'].map((cctype) => ({ ...contact, cctype })));
  const edited = { rnumber: '1234', rfadd1: 'after', remail: '', rtname: 'Lee Ltd', rkgs: '5' };
  const { Custcon } = await custcon.createContactChanges(edited, ['rfadd1', 'remail', 'rtname', 'rkgs']);
  await custcon.save(Custcon);
  expect(await custcon.get({ rp: '1234' })).toMatchObject([
    { ...contact, ccadd1: 'after' },
    { ...contact, cctitle: '', ccname: 'Lee Ltd', ccfullname: 'Lee Ltd' },
    contact,
  ]);
});

test.each([
  [
    'Collection',
    ['cctitle', 'ccname', 'ccadd2', 'ccemail'],
    { rlast: 'Lee', rname: 'Lee/Ann', rfadd2: '', remail: '' },
  ],
  ['Delivery', ['cctitle', 'ccadd2'], { rtname: 'Lee/Ann', rtadd2: '' }],
  ['Delivery', ['cctitle', 'ccname'], { rtname: 'Lee/Mr Ann', rtadd2: 'Flat 3' }],
] as const)(
  'what is emptied in the %s contact, %j, is empty in its job too, but for the last name',
  async (cctype, emptied, expected) => {
    const name = { rtitle: 'Mr', rfirst: 'Ann', rlast: 'Lee', rname: 'Lee/Mr Ann', rtname: 'Lee/Mr Ann' };
    await removal.save({ ...job, ...name, rfadd2: 'Flat 3', rtadd2: 'Flat 3' });
    const ccname = emptied.some((column) => column === 'ccname') ? '' : 'Lee';
    const contact = { rpidnumber: '1234', cctype, ccfirst: 'Ann', cctitle: '', ccname, ccadd2: '', ccemail: '' };
    const says = Object.fromEntries(emptied.map((column) => [column, contact[column]]));
    await removal.save((await custcon.createJobChanges(contact, says)).Removal);
    expect(await removal.getByRp('1234')).toMatchObject([expected]);
  },
);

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
