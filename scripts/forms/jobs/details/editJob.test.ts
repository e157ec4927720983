import { beforeEach, expect, test } from 'vitest';
import { fillsIn } from '#core/toolkit/editor/fillsIn.fixture';
import { database } from '#database/database';
import { custinvh } from '#records/account/custinvh';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { custcon } from '#records/jobs/custcon';
import { removal } from '#records/jobs/removal';
import { fillCodes } from '#session/codes.fixture';
import { editContact } from '../contacts/editContact';
import { editJob } from './editJob';

const required = { rfsub: 'Bath', rtsub: 'Utrecht', rbrch: 'N', rtype: 'D', rstatus: 'W' };
const customer = { rlast: 'Müller', rtitle: 'Dr', rfirst: 'Jörg', rname: 'Müller/Dr Jörg' };

async function start(job: object): Promise<void> {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  await removal.save({ rnumber: '1234', ...required, ...customer, ...job });
  await setCurrentRemoval('1234');
}

beforeEach(() => fillCodes([]));

const heads = [
  { ciinv: 'A', cihname: 'Müller/Dr Jörg', cihonedesc: 'Müller/Dr Jörg', cihupdated: 'N' },
  { ciinv: 'B', cihname: 'Müller/Dr Jörg', cihonedesc: 'Move', cihupdated: 'Y' },
  { ciinv: 'C', cihname: 'Storage', cihonedesc: 'Müller/Dr Jörg', cihupdated: 'N' },
];

test.each([
  ['Müller/Dr Jörg', 'Möller/Dr Jörg'],
  ['Lee/Ann', 'Lee/Ann'],
])('the customer has a new name where his old one stood: "%s" becomes "%s"', async (before, after) => {
  const contact = { rpidnumber: '1234', cctype: 'Uplift', cctitle: 'Dr', ccfirst: 'Jörg', ccname: 'Müller' };
  const ways = [() => editJob('Information'), async () => editContact((await custcon.get({ rp: '1234' }))[0]!)];
  for (const [place, edit] of ways.entries()) {
    await start({ rtname: before });
    await custcon.save({ ...contact, ccsuburb: 'Bath', cccountry: 'Peru' });
    await custinvh.save(heads.map((head) => ({ ...head, rpidnumber: '1234' })));
    fillsIn(place ? { ccname: 'Möller' } : { rlast: 'Möller' });
    await edit();
    expect(await removal.getByRp('1234')).toMatchObject([{ rname: 'Möller/Dr Jörg', rtname: after }]);
    const [open, ...others] = heads;
    const renamed = { ...open, cihname: 'Möller/Dr Jörg', cihonedesc: 'Möller/Dr Jörg' };
    expect(await custinvh.get({ rp: '1234' })).toMatchObject([renamed, ...others]);
  }
});

test('the corrected name is spoken where it was, and the customer is his own contact at the destination', async () => {
  const [tom, company] = ['Mr Tom Okafor', 'Okafor Ltd'];
  const person = { cctitle: 'Mr', ccfirst: 'Tom', ccname: 'Okafor' };
  await start({ rtitle: 'Mr', rfirst: 'Tom', rlast: 'Okafor', rname: tom, rtname: tom });
  const filled = { rpidnumber: '1234', ccsuburb: 'Bath', cccountry: 'Peru' };
  const others = { cctype: 'Delivery', cctitle: 'Mrs', ccfirst: 'Ada', ccname: 'Okafor' };
  const contacts = [{ ...person, cctype: 'Uplift' }, { ...person, cctype: 'Delivery' }, others];
  await custcon.save(contacts.map((contact) => ({ ...contact, ...filled })));
  const names = [tom, company];
  await custinvh.save(names.map((cihname) => ({ cihname, ciinv: cihname, rpidnumber: '1234', cihupdated: 'N' })));
  fillsIn({ ccfirst: 'Thomas' });
  await editContact((await custcon.get({ rp: '1234' }))[0]!);
  expect(await removal.getByRp('1234')).toMatchObject([{ rtname: 'Mr Thomas Okafor' }]);
  const invoices = await custinvh.get({ rp: '1234' });
  expect(invoices.map(({ cihname }) => cihname).sort()).toEqual(['Mr Thomas Okafor', company]);
  const thomas = { ccfirst: 'Thomas', ccfullname: 'Mr Thomas Okafor' };
  expect(await custcon.get({ rp: '1234' })).toMatchObject([thomas, thomas, others]);
});

test('a country that is chosen for an address brings its code, which goes on into the contact', async () => {
  await start({ rtname: 'Lee', rtcountry: 'United Kingdom', rtcountrycode: 'GB' });
  await custcon.save({ rpidnumber: '1234', cctype: 'Delivery' });
  fillsIn({}, async (form) => {
    const { lookup } = form.entries.find(({ column }) => column === 'rtcountry')!.field;
    const row = { ccode: 'NL', cdesc: 'Netherlands' };
    await form.change('rtcountry', String(await lookup?.func?.({ row, value: row.cdesc } as never, form, 'cdesc')));
  });
  await editJob('Delivery');
  expect(await removal.getByRp('1234')).toMatchObject([{ rtcountry: 'Netherlands', rtcountrycode: 'NL' }]);
  expect(await custcon.get({ rp: '1234' })).toMatchObject([{ cccountry: 'Netherlands', countrycode: 'NL' }]);
});
