import { sign, takePhoto } from '../support/media';
import { expect, type Phone, test } from '../support/phone';
import { readPdfPages, readPdfText } from '../support/readPdf';

async function openReport(phone: Phone, report: string, job = 'R10234'): Promise<void> {
  await phone.open(`reports.html?isJob=true&report=${report}`, { job });
  await expect(phone.page.locator('#reportTitle')).toBeVisible();
}

async function printAndRead(phone: Phone, title: string): Promise<string> {
  await phone.tap('PDF');
  await phone.tap('Close');
  const appModules = await phone.appModules();
  const files = await appModules.evaluate(({ database }) => database.q({ table: 'File' }));
  const document = files.findLast(({ fitype, fidesc }) => fitype === 'Report' && fidesc.startsWith(title));
  return readPdfText(phone.page, document!.fidata);
}

test('a job summary has the charges, materials, checks and items of its own job', async ({ phone }) => {
  await openReport(phone, 'JobSummary');
  const text = await printAndRead(phone, 'Job summary');
  const missing = 'Some prices are missing';
  expect(text).toMatch(/Storage, one week \S+ 2 --- ---/);
  expect(text).toContain(
    `Total Charges ${missing} 1872.00 312.00 VAT 312.00 Amount Paid 500.00 Amount Due ${missing} 1372.00`,
  );
  expect(text).toMatch(/Tape\D* 6 4/i);
  expect(text.match(/Wardrobe carton[^a-z]* 5 0/gi)).toHaveLength(1);
  expect(text).toMatch(/1\. Loading KB \S+ 8 35\b/);
  expect(text).toContain('Total 141 42.50');
  expect(text).toMatch(/Special Items Item Dest Qty \D*piano\D* Residence 1/i);
  // This is the price of another job.
  expect(text).not.toContain('5760.00');
});

test('the list of checked items shows the result of each, and a delivery receipt has all packed items', async ({
  phone,
}) => {
  await openReport(phone, 'InventoryListingCheckOff');
  const text = await printAndRead(phone, 'Checked items');
  // "Y" is the result of a found item. The table of the items follows an explanation of the letters.
  const [, inventoryTable] = text.split('Inventory No.');
  expect(inventoryTable!.match(/ Y\b/g)).toHaveLength(8);
  expect(text).toContain('M Item flagged as Missing');

  await phone.open('about.html');
  await openReport(phone, 'DeliveryReceipt');
  expect(await printAndRead(phone, 'Delivery receipt')).toMatch(/Total 35 /);
});

test('a receipt has its payment, a report of the crew its hours, and the feedback about the app needs no job', async ({
  phone,
}) => {
  await openReport(phone, 'Receipt');
  expect(await printAndRead(phone, 'Receipt')).toMatch(/Deposit .*11:20 .*Payment Type: Cash Amount: 500.00/);

  await phone.open('about.html');
  await openReport(phone, 'CrewHours');
  expect(await printAndRead(phone, 'Hours of the crew')).toMatch(
    /Timesheet .*Jo Smith Pack and uplift 08:00 .*Karim Bell Pack and uplift 08:00/,
  );

  await phone.open('about.html');
  await openReport(phone, 'AppFeedback');
  expect(await printAndRead(phone, 'Feedback about the app')).toContain('App Version');
});

test('an answer in a report adds its follow-up question, and both are printed', async ({ phone, page, office }) => {
  await office.editCode('SurveySummary', { ccomments: 'reviews;;text;JobChecklist' });
  await openReport(phone, 'SurveySummary');
  const questions = page.locator('#reportReviewDiv .question');
  await expect(questions.first()).toBeVisible();
  const countBefore = await questions.count();
  await page.getByRole('group', { name: 'Is there a piano?' }).getByText('Yes', { exact: true }).click();
  await expect.poll(() => questions.count()).toBeGreaterThan(countBefore);
  expect(await printAndRead(phone, 'Survey summary')).toMatch(/Job checklist .*Is there a piano\? Yes .*No Answer/s);
});

test('a signed report is stored as a PDF at once, and with later entries again when the user leaves it', async ({
  phone,
  page,
  office,
}) => {
  await office.editCode('ClientSignoff', { ccomments: 'reviews;;text;JobFinish,Handover' });
  await openReport(phone, 'ClientSignoff');
  const appModules = await phone.appModules();
  async function readStoredReports() {
    const files = await appModules.evaluate(({ database }) => database.q({ table: 'File' }));
    const reports = files.filter(({ fidesc }) => fidesc === 'Sign-off');
    const pagesOfReports = await Promise.all(reports.map(({ fidata }) => readPdfPages(page, fidata)));
    return pagesOfReports.map((pages) => ({
      text: pages.map(({ text }) => text).join(),
      pictures: pages.reduce((sum, pdfPage) => sum + pdfPage.pictures, 0),
    }));
  }
  const expectStoredReports = (...expected: Record<string, unknown>[]) =>
    expect.poll(readStoredReports).toMatchObject(expected);
  await expectStoredReports({ text: expect.stringContaining('Handover') });
  const [{ pictures } = { pictures: 0 }] = await readStoredReports();
  const name = page.getByRole('textbox', { name: 'Name of the person who signs' });
  await name.fill('Ada Quill');
  await page
    .getByRole('group', { name: 'Photo of the truck as it leaves' })
    .getByRole('button', { name: 'Photo' })
    .click();
  await takePhoto(phone);

  await phone.setOffline(true);
  const box = page.getByRole('group', { name: 'Client Signature' }).getByRole('button');
  await box.click();
  await sign(phone);
  // The new pictures are the signature and the photo, which is printed twice: with its question and with the job's
  // photos.
  const signedReport = { text: expect.stringMatching(/Ada Quill(?!, and more)/), pictures: pictures + 3 };
  await expectStoredReports(signedReport);
  await name.fill('Ada Quill, and more');
  await phone.open('about.html');
  // The signed document stays as it is, and a second one has the later entry.
  await expectStoredReports(signedReport, {
    text: expect.stringContaining('Ada Quill, and more'),
    pictures: pictures + 3,
  });
});

test('the office hears of a bad answer when the user leaves the report, and a signed report is never changed', async ({
  phone,
  page,
  office,
}) => {
  await office.editCode('SurveySummary', { ccomments: 'reviews;;text;ClientFeedback' });
  await openReport(phone, 'SurveySummary');
  const appModules = await phone.appModules();
  // The subject of the message is the question "Would you move with us again?".
  const readMessages = () => appModules.evaluate(({ database }) => database.q({ table: 'Chat' }));
  const readAnswerMessages = async () =>
    (await readMessages()).filter(({ chsubject }) => chsubject.includes('us again'));
  await phone.tap('Sign here');
  await sign(phone);
  await page.getByRole('textbox', { name: 'What could be better?' }).fill('Nothing');
  for (const name of ['Poor', 'No']) await phone.tap(name);
  expect(await readAnswerMessages()).toHaveLength(0);
  await phone.open('about.html');
  await expect.poll(readAnswerMessages).toHaveLength(1);

  const readReports = async () => {
    const files = await appModules.evaluate(({ database }) => database.q({ table: 'File' }));
    return files.filter(({ fidesc }) => fidesc === 'Survey summary').map(({ fidata }) => fidata);
  };
  await expect.poll(async () => readPdfText(page, (await readReports()).join())).toContain('Nothing');
  const [signedReport] = await readReports();
  await phone.stopTimers();
  // With another price, the report is stored a second time.
  await appModules.evaluate(({ database }) => database.qp({ query: "UPDATE Custinvd SET cidvalue = '2440.00'" }));
  await openReport(phone, 'SurveySummary');
  await expect.poll(async () => (await readReports()).map((report) => report === signedReport)).toEqual([true, false]);
});
