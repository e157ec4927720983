import { sign, takePhoto } from '../support/media';
import { expect, type Phone, test } from '../support/phone';
import { readPdfPages, readPdfText } from '../support/readPdf';

async function open(phone: Phone, report: string, job = 'R10234'): Promise<void> {
  await phone.open(`reports.html?isJob=true&report=${report}`, { job });
  await expect(phone.page.locator('#reportTitle')).toBeVisible();
}

/** Presses "PDF", and reads the document that was filed. */
async function printed(phone: Phone, title: string): Promise<string> {
  await phone.tap('PDF');
  await phone.tap('Close');
  const appModules = await phone.appModules();
  const files = await appModules.evaluate(({ database }) => database.q({ table: 'File' }));
  const filed = files.findLast(({ fitype, fidesc }) => fitype === 'Report' && fidesc.startsWith(title));
  return readPdfText(phone.page, filed!.fidata);
}

test('a job summary has the figures of its own job: charges, materials, checks and goods', async ({ phone }) => {
  await open(phone, 'JobSummary');
  const text = await printed(phone, 'Job summary');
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
  expect(text).not.toContain('5760.00');
});

test('the packed goods are listed with their marks, and a delivery receipt counts them all', async ({ phone }) => {
  await open(phone, 'InventoryListingCheckOff');
  const marks = await printed(phone, 'Checked items');
  const [, listed] = marks.split('Inventory No.');
  expect(listed!.match(/ Y\b/g)).toHaveLength(8);
  expect(marks).toContain('M Item flagged as Missing');

  await phone.open('about.html');
  await open(phone, 'DeliveryReceipt');
  expect(await printed(phone, 'Delivery receipt')).toMatch(/Total 35 /);
});

test('a payment is printed with its receipt, the crew with its hours, feedback without a job', async ({ phone }) => {
  await open(phone, 'Receipt');
  expect(await printed(phone, 'Receipt')).toMatch(/Deposit .*11:20 .*Payment Type: Cash Amount: 500.00/);

  await phone.open('about.html');
  await open(phone, 'CrewHours');
  expect(await printed(phone, 'Hours of the crew')).toMatch(
    /Timesheet .*Jo Smith Pack and uplift 08:00 .*Karim Bell Pack and uplift 08:00/,
  );

  await phone.open('about.html');
  await open(phone, 'AppFeedback');
  expect(await printed(phone, 'Feedback about the app')).toContain('App Version');
});

test('a question that is answered in the preview brings in the next, and both are printed', async ({
  phone,
  page,
  office,
}) => {
  await office.editCode('SurveySummary', { ccomments: 'reviews;;text;JobChecklist' });
  await open(phone, 'SurveySummary');
  const questions = page.locator('#reportReviewDiv .question');
  await expect(questions.first()).toBeVisible();
  const before = await questions.count();
  await page.getByRole('group', { name: 'Is there a piano?' }).getByText('Yes', { exact: true }).click();
  await expect.poll(() => questions.count()).toBeGreaterThan(before);
  expect(await printed(phone, 'Survey summary')).toMatch(/Job checklist .*Is there a piano\? Yes .*No Answer/s);
});

test('what is typed and photographed in a report is filed when it is left, what is signed at once', async ({
  phone,
  page,
  office,
}) => {
  await office.editCode('ClientSignoff', { ccomments: 'reviews;;text;JobFinish,Handover' });
  await open(phone, 'ClientSignoff');
  const appModules = await phone.appModules();
  async function filed() {
    const files = await appModules.evaluate(({ database }) => database.q({ table: 'File' }));
    const rows = files.filter(({ fidesc }) => fidesc === 'Sign-off');
    const pages = await Promise.all(rows.map(({ fidata }) => readPdfPages(page, fidata)));
    return pages.map((own) => ({
      text: own.map(({ text }) => text).join(),
      pictures: own.reduce((sum, one) => sum + one.pictures, 0),
    }));
  }
  const becomes = (...expected: Record<string, unknown>[]) => expect.poll(filed).toMatchObject(expected);
  await becomes({ text: expect.stringContaining('Handover') });
  const [{ pictures } = { pictures: 0 }] = await filed();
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
  // The photo stands with its question, and among those of the job.
  const signed = { text: expect.stringMatching(/Ada Quill(?!, and more)/), pictures: pictures + 3 };
  await becomes(signed);
  await name.fill('Ada Quill, and more');
  await phone.open('about.html');
  await becomes(signed, { text: expect.stringContaining('Ada Quill, and more'), pictures: pictures + 3 });
});

test('the message of an answer waits until the report is left, and what was signed there stays as it is', async ({
  phone,
  page,
  office,
}) => {
  await office.editCode('SurveySummary', { ccomments: 'reviews;;text;ClientFeedback' });
  await open(phone, 'SurveySummary');
  const appModules = await phone.appModules();
  const chat = () => appModules.evaluate(({ database }) => database.q({ table: 'Chat' }));
  const messages = async () => (await chat()).filter(({ chsubject }) => chsubject.includes('us again'));
  await phone.tap('Sign here');
  await sign(phone);
  await page.getByRole('textbox', { name: 'What could be better?' }).fill('Nothing');
  for (const name of ['Poor', 'No']) await phone.tap(name);
  expect(await messages()).toHaveLength(0);
  await phone.open('about.html');
  await expect.poll(messages).toHaveLength(1);

  const papers = async () => {
    const files = await appModules.evaluate(({ database }) => database.q({ table: 'File' }));
    return files.filter(({ fidesc }) => fidesc === 'Survey summary').map(({ fidata }) => fidata);
  };
  await expect.poll(async () => readPdfText(page, (await papers()).join())).toContain('Nothing');
  const [signed] = await papers();
  await phone.stopTimers();
  await appModules.evaluate(({ database }) => database.qp({ query: "UPDATE Custinvd SET cidvalue = '2440.00'" }));
  await open(phone, 'SurveySummary');
  await expect.poll(async () => (await papers()).map((paper) => paper === signed)).toEqual([true, false]);
});
