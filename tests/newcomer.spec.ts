/*
 * Plays a working day on one phone, from a freshly reset office to the data that arrives there.
 * The three steps build on each other: the first creates the Moreau job, the second starts the
 * diary entry of another job, and the third goes on with that entry until it is completed. Only
 * then is everything sent, and the rows of both jobs are compared with what was entered.
 */
import { openFromJobMenu, rowWithText } from './move/common';
import { officeJob } from './move/officeJob';
import { screensOf } from './move/screens';
import { expect, test } from './support/phone';
import { scanCodes } from './support/scanner';

test('a company that has changed no settings yet can survey a house, load a truck and get a receipt signed on its first day', async ({
  phone,
  page,
  office,
}) => {
  await office.reset('newcomer');
  const jo = screensOf(phone);
  await phone.startWork('JS');

  await test.step('Jo Smith surveys a house that is not in her diary', async () => {
    await jo.jobs.add({ first: 'Luc', last: 'Moreau', from: 'Hallbrook', to: 'Westerby' });
    await phone.tap('Home');
    await expect(rowWithText(phone, 'Luc Moreau')).toContainText('Survey');
    await jo.inventory.openEstimate();
    await jo.inventory.add('Kitchen', ['Chair', 'Sideboard']);
    await jo.inventory.enterSizes('Sideboard', 'Edit', {
      'Length (mm)': '1000',
      'Width (mm)': '500',
      'Height (mm)': '400',
    });
    await jo.inventory.add('Bedroom', ['Double bed']);
    const bed = { 'Length (mm)': '2000', 'Width (mm)': '1500', 'Height (mm)': '300' };
    await jo.inventory.enterSizes('Double bed', 'Crating', bed);
    // The chair has 0.20, the sideboard 0.20 (1 × 0.5 × 0.4 m) and the bed 1.34, which makes 1.74.
    await jo.inventory.expectItemCount(3, '1.74');
    await openFromJobMenu(phone, 'Packing materials');
    // Nobody has booked this material; it is listed because the bed was given a crate.
    await expect(rowWithText(phone, 'Wooden crate')).toBeVisible();
  });

  await test.step('She scans the items of another house as they are loaded, and looks at the packing materials', async () => {
    await jo.diary.start('Lift booked for 9:15');
    await jo.openTask('Check Off');
    await jo.checks.expectCount('Loading', 8, 35);
    await scanCodes(page, '10234009', '10234010');
    // The two scans raise the count from 8 to 10.
    await jo.checks.expectCount('Loading', 10, 35);
    await jo.openTask('Packing materials');
    await expect(rowWithText(phone, 'Book carton')).toContainText('26');
  });

  await test.step('She enters her hours, gets the receipt signed, and completes the entry, although its last task has no questions', async () => {
    await jo.times.book('Jo Smith', '08:00', '11:30');
    await jo.reports.run('Delivery receipt');
    await jo.reports.signAsCustomer();
    await jo.reports.showPdf();
    // Opening the task is enough: without questions, it goes straight to the completed review.
    await jo.openTask('Job finished');
    await expect(page.getByRole('heading', { name: 'Review Complete' })).toBeVisible();
  });

  await jo.sync.sendAll();
  // officeJob looks up the job number once, when it is called. It has to wait for the sending, or
  // it might find no job and keep an empty number.
  const surveyedJob = await officeJob(office, 'Moreau');
  expect(await surveyedJob.listRows('Diary', 'dddesc', 'dddiary', 'ddassigned')).toEqual(['Survey, A, JS']);
  // The rows are sorted as texts. The zeros of the chair stay, because listRows leaves out only
  // empty values. The bed has the sizes of its crate, but its volume is not the 0.9 m³ that they
  // would give.
  expect(await surveyedJob.listRows('Reminvent', 'rcdesc', 'rcdepth', 'rcwidth', 'rcheight', 'rccubetot')).toEqual([
    'Chair, 0, 0, 0, 0.20',
    'Double bed, 2000, 1500, 300, 1.34',
    'Sideboard, 1000, 500, 400, 0.20',
  ]);
  // The test has entered neither of these materials itself.
  expect(await surveyedJob.listRows('Remcost', 'rcdesc', 'rcest')).toEqual(['Mattress cover, 1', 'Wooden crate, 1']);
  const loadedJob = await officeJob(office, 'Hartmann');
  // Empty columns are skipped, so the values move up: "Karim Bell, 08:00" has a start but no
  // finish, and the cartons have no times at all. The 3.5 are the hours from 08:00 to 11:30.
  expect(await loadedJob.listRows('Remcost', 'rcdesc', 'rcstart', 'rcfinish', 'rcact', 'rcprice')).toEqual([
    'Book carton, 6, 15.60',
    'Carton, 5, 16.00',
    'Jo Smith, 08:00, 11:30, 3.5',
    'Karim Bell, 08:00',
    'Tape, 4, 7.60',
    'Truck 7, 45 m³, 08:00',
    'Wardrobe carton, 49.00',
  ]);
  // The barcode of each item, followed by "Y" if it was found in the first check.
  const checkResults = await loadedJob.listRows('Reminvent', 'rcbarcode', 'rcmarkoff1');
  // The third item was not scanned, so it has no "Y". The other items of the job are not compared.
  expect(checkResults).toEqual(expect.arrayContaining(['10234009, Y', '10234010, Y', '10234011']));
  expect(await loadedJob.listRows('Diary', 'ddid', 'ddcompletedby')).toContain('3001, JS');
  // The titles end with 3001, the number of the diary entry completed above.
  expect(await loadedJob.listRows('File', 'fitype', 'fidesc')).toEqual(
    expect.arrayContaining(['Report, Delivery receipt-3001', 'Signature, Client Signature Delivery receipt-3001']),
  );
});
