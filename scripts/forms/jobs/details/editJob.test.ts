/*
 * Edits a job or one of its contacts through the forms, with prepared input, and then reads the
 * stored rows back. Each of these cases fills the database anew with openJob and calls
 * fillInNextForm before the edit, because the form takes its input from there once it opens. The
 * cases at the end need no database: they call preSave directly.
 */
import { beforeEach, expect, test } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { database } from '#database/database';
import { custinvh } from '#records/account/custinvh';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { configureOffice } from '#records/items/remcost.fixture';
import { custcon } from '#records/jobs/custcon';
import { removal } from '#records/jobs/removal';
import { fillCodes } from '#session/codes.fixture';
import { editContact } from '../contacts/editContact';
import { editJob, preSave } from './editJob';

/**
 * These columns are required in the forms, so they are filled in for a case that is about
 * something else.
 */
const requiredValues = { rfsub: 'Bath', rtsub: 'Utrecht', rbrch: 'N', rtype: 'D', rstatus: 'W' };
const customer = { rlast: 'Müller', rtitle: 'Dr', rfirst: 'Jörg', rname: 'Müller/Dr Jörg' };

async function openJob(job: object): Promise<void> {
  await database.open();
  await database.openUser('KIM');
  // The expectations compare whole lists, so a row that was left over from the previous case would
  // make them fail.
  await database.deleteData(true);
  // `job` is spread last, so a case can replace any of the default values.
  await removal.save({ rnumber: '1234', ...requiredValues, ...customer, ...job });
  // The job has to be saved before this, because editJob finds it by the tableID of the current
  // job.
  await setCurrentRemoval('1234');
}

beforeEach(() => fillCodes([]));

test('a name that is corrected in the job or in its origin contact changes in both, but nowhere else', async () => {
  const contact = { rpidnumber: '1234', cctitle: 'Dr', ccfirst: 'Jörg', ccname: 'Müller', cccountry: 'Peru' };
  const invoice = { rpidnumber: '1234', cihname: 'Müller/Dr Jörg', cihupdated: 'N' };
  // The contact is read inside the function, because it is saved only later, in the loop. The
  // first one is the origin contact.
  const edits = [() => editJob('Information'), async () => editContact((await custcon.get({ rp: '1234' }))[0]!)];
  for (const [index, edit] of edits.entries()) {
    // The name at the destination is the same as the customer's, to show that equal text alone
    // doesn't make it change.
    await openJob({ rtname: 'Müller/Dr Jörg' });
    await custcon.save(['Uplift', 'Delivery'].map((cctype) => ({ ...contact, cctype, ccsuburb: 'Bath' })));
    await custinvh.save(invoice);
    // The first round edits the job, the second one the contact.
    fillInNextForm(index ? { ccname: 'Möller' } : { rlast: 'Möller' });
    await edit();
    expect(await removal.getByRp('1234')).toMatchObject([{ rname: 'Möller/Dr Jörg', rtname: 'Müller/Dr Jörg' }]);
    // Only the first contact, the origin, gets the new name. The delivery contact still equals the
    // one that was saved.
    expect(await custcon.get({ rp: '1234' })).toMatchObject([{ ccname: 'Möller' }, contact]);
    expect(await custinvh.get({ rp: '1234' })).toMatchObject([invoice]);
  }
});

test('a country that is selected for an address is stored with its code, in the job and in the contact', async () => {
  await openJob({ rtname: 'Lee', rtcountry: 'United Kingdom', rtcountrycode: 'GB' });
  await custcon.save({ rpidnumber: '1234', cctype: 'Delivery' });
  // Plays the selection of a country in the lookup. The test enters only the name that `func`
  // returns, so the code "NL" has to be set by `func` itself.
  fillInNextForm({}, async (form) => {
    const { lookup } = form.entries.find(({ column }) => column === 'rtcountry')!.field;
    const row = { ccode: 'NL', cdesc: 'Netherlands' };
    await form.change('rtcountry', String(await lookup?.func?.({ row, value: row.cdesc } as never, form, 'cdesc')));
  });
  await editJob('Delivery');
  expect(await removal.getByRp('1234')).toMatchObject([{ rtcountry: 'Netherlands', rtcountrycode: 'NL' }]);
  expect(await custcon.get({ rp: '1234' })).toMatchObject([{ cccountry: 'Netherlands', countrycode: 'NL' }]);
});

// "05/02/27" is read as 5 February unless the display format starts with the month, where it gives
// an empty date. An ISO date has one meaning and is accepted as text and in a date field.
test.each<[text: string, iso: string, settings?: Record<string, string>, parameters?: Record<string, string>]>([
  ['05/02/27', '2027-02-05'],
  ['2027-02-05', '2027-02-05'],
  ['mid March', ''],
  ['5 or 6/2, 27', ''],
  ['', ''],
  ['05/02/27', '', { DateDisplayFormat: 'MM/DD/YYYY' }],
  ['2027-02-05', '2027-02-05', {}, { EstMoveDisplay: 'Y' }],
])(
  'a move date that is entered as "%s" is stored as the ISO date "%s"',
  async (text, iso, settings = {}, parameters = {}) => {
    configureOffice(settings, parameters);
    // The job starts with an ISO date, so an empty result proves that the old date was cleared and
    // not just left alone.
    await openJob({ rsmestmove: '20/01/27', rsmestmoveiso: '2027-01-20' });
    fillInNextForm({ rsmestmove: text });
    await editJob('Information');
    expect(await removal.getByRp('1234')).toMatchObject([{ rsmestmoveiso: iso }]);
  },
);

const storedJob = { rlast: 'Smith', rtitle: 'Mr', rfirst: 'John', rnl: '' };

// 100 pounds are 100 * 0.453592 = 45.3592 kg, which is stored as "45.36". In the last case the
// title is still "Mr", but without a first name it isn't added to "Acme Ltd".
test.each([
  [{}, {}],
  [{ rnl: '100' }, { rlbs: '100', rkgs: '45.36' }],
  [{ rtitle: '' }, { rname: 'Smith/John' }],
  [{ rlast: 'Acme Ltd', rfirst: '' }, { rname: 'Acme Ltd' }],
])('a change of %j also changes %j, and nothing else', (change, derivedValues) => {
  expect(preSave({ ...storedJob, ...change }, storedJob)).toEqual({ ...storedJob, ...change, ...derivedValues });
});
