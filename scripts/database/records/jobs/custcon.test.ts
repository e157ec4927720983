import { beforeEach, expect, test } from 'vitest';
import { database } from '#database/database';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type ReferenceRow } from '#session/rows';
import { custcon } from './custcon';
import { removal } from './removal';

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  fillCodes([blankRow<ReferenceRow>({ ctype: 'SysParam', ccode: 'UpliftName', cvalue: 'Collection' })]);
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
])('the contact %j is also stored in its job', async (contact, expected) => {
  await removal.save(job);
  const [tableID] = await custcon.save({ ...contact, rpidnumber: '1234' });
  await custcon.updateAddress({ tableID });
  expect(await removal.getByRp('1234')).toMatchObject([expected]);
});

test('an edited contact is stored in its job as the user has entered it', async () => {
  await removal.save(job);
  const [tableID] = await custcon.save({ cctype: 'Delivery', rpidnumber: '1234', ccadd1: 'before' });
  await custcon.updateAddress({ tableID, cctype: 'Delivery', ccadd1: 'after' }, true);
  expect(await removal.getByRp('1234')).toMatchObject([{ rtadd1: 'after' }]);
});

test('a contact without e-mail, names or country leaves those of its job as they are', async () => {
  const storedJob = { ...job, rfirst: 'Ann', rname: 'Old, Ann', rfcountry: 'Peru' };
  await removal.save(storedJob);
  const [tableID] = await custcon.save({ cctype: 'Collection', rpidnumber: '1234', cctitle: 'Dr' });
  const edited = { tableID, ccname: '', ccfirst: '', ccadd1: '1 High St', ccemail: '', cccountry: 'Chile' };
  await custcon.updateAddress(edited, true);
  expect(await removal.getByRp('1234')).toMatchObject([{ ...storedJob, rfadd1: '1 High St' }]);
});

test("changes in the job's own address are also stored in its contact", async () => {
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
  'columns that are emptied in the %s contact, %j, are also emptied in its job, apart from the last name',
  async (cctype, emptied, expected) => {
    const name = { rtitle: 'Mr', rfirst: 'Ann', rlast: 'Lee', rname: 'Lee/Mr Ann', rtname: 'Lee/Mr Ann' };
    await removal.save({ ...job, ...name, rfadd2: 'Flat 3', rtadd2: 'Flat 3' });
    const ccname = emptied.some((column) => column === 'ccname') ? '' : 'Lee';
    const contact = { rpidnumber: '1234', cctype, ccfirst: 'Ann', cctitle: '', ccname, ccadd2: '', ccemail: '' };
    const emptyValues = Object.fromEntries(emptied.map((column) => [column, contact[column]]));
    await removal.save((await custcon.createJobChanges(contact, emptyValues)).Removal);
    expect(await removal.getByRp('1234')).toMatchObject([expected]);
  },
);

test.each([
  ['Delivery', ['Uplift', 'Delivery', 'Delivery 2'], 'Delivery 3'],
  ['Delivery', [], 'Delivery'],
  ['delivery', ['Delivery'], 'delivery 2'],
])('the next contact of the type %s after %j gets the type %s', (type, types, expected) => {
  expect(
    custcon.nextType(
      type,
      types.map((cctype) => ({ cctype })),
    ),
  ).toBe(expected);
});
