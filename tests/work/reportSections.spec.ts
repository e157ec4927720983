import { sign, takePhoto } from '../support/media';
import { pdfPages, pdfText } from '../support/pdfText';
import { expect, type Phone, test } from '../support/phone';

async function open(phone: Phone, report: string, job = 'R10234'): Promise<void> {
  await phone.open(`reports.html?isJob=true&report=${report}`, { job });
  await expect(phone.page.locator('#reportTitle')).toBeVisible();
}

/** Presses "PDF", and reads the document that was filed. */
async function printed(phone: Phone, title: string): Promise<string> {
  await phone.tap('PDF');
  await phone.tap('Close');
  const tavu = await phone.tavu();
  const files = await tavu.evaluate(({ database }) => database.q({ table: 'File' }));
  const filed = files.findLast(({ fitype, fidesc }) => fitype === 'Report' && fidesc.startsWith(title));
  return pdfText(phone.page, filed!.fidata);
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
  expect(text).toMatch(/1\. Loading KB .*? 8 \d+/);
  expect(text).toContain('Total 141 42.50');
  expect(text).toMatch(/Special Items Item Dest Qty \D*piano\D* Residence 1/i);
  expect(text).not.toContain('5760.00');
});

test('the packed goods are listed with their marks, and what a delivery lacks is named so on each page', async ({
  phone,
}) => {
  await open(phone, 'InventoryListingCheckOff');
  const marks = await printed(phone, 'Checked items');
  const [, listed] = marks.split('Inventory No.');
  expect(listed!.match(/ Y\b/g)).toHaveLength(8);
  expect(marks).toContain('M Item flagged as Missing');

  await phone.open('about.html');
  await open(phone, 'DeliveryReceipt');
  expect(await printed(phone, 'Delivery receipt')).toMatch(/(Not Checked Off at This Delivery.*Page \d.*){2}/s);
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
  await office.changeCode('SurveySummary', { ccomments: 'reviews;;text;JobChecklist' });
  await open(phone, 'SurveySummary');
  const questions = page.locator('#reportReviewDiv .question');
  await expect(questions.first()).toBeVisible();
  const before = await questions.count();
  await page.getByRole('group', { name: 'Is there a piano?' }).getByText('Yes', { exact: true }).click();
  await expect.poll(() => questions.count()).toBeGreaterThan(before);
  expect(await printed(phone, 'Survey summary')).toMatch(/Job checklist .*Is there a piano\? Yes .*No Answer/s);
});

test('the filed PDF follows what is typed, photographed, signed and taken back, unasked', async ({
  phone,
  page,
  office,
}) => {
  test.slow();
  await office.changeCode('ClientSignoff', { ccomments: 'reviews;;text;JobFinish,Handover' });
  await open(phone, 'ClientSignoff');
  const tavu = await phone.tavu();
  async function filed() {
    const files = await tavu.evaluate(({ database }) => database.q({ table: 'File' }));
    const row = files.findLast(({ fidesc }) => fidesc === 'Sign-off');
    const pages = row ? await pdfPages(page, row.fidata) : [];
    const pictures = pages.reduce((sum, one) => sum + one.pictures, 0);
    return { text: pages.map(({ text }) => text).join(), pictures, details: row?.fidetails };
  }
  const becomes = (expected: Record<string, unknown>) =>
    expect.poll(filed, { timeout: 45_000 }).toMatchObject(expected);
  await becomes({ text: expect.stringContaining('Handover') });
  const { pictures } = await filed();

  await page.getByRole('textbox', { name: 'Name of the person who signs' }).fill('Ada Quill');
  await page.keyboard.press('Tab');
  await becomes({ text: expect.stringContaining('Ada Quill') });

  await page
    .getByRole('group', { name: 'Photo of the truck as it leaves' })
    .getByRole('button', { name: 'Photo' })
    .click();
  await takePhoto(phone);
  // It stands with its question, and among the photos of the job.
  await becomes({ pictures: pictures + 2 });

  await phone.offline(true);
  const box = page.getByRole('group', { name: 'Client Signature' }).getByRole('button');
  await box.click();
  await phone.tap('Sign Anyway');
  await sign(phone);
  await becomes({ pictures: pictures + 3, details: expect.stringMatching(/^Signed/) });
  await box.click();
  for (const name of ['Clear', 'Delete']) await phone.tap(name);
  await becomes({ pictures: pictures + 2, details: '' });

  await box.click();
  await phone.tap('Sign Anyway');
  await sign(phone);
  await becomes({ details: expect.stringMatching(/^Signed/) });
  await page.getByRole('textbox', { name: 'Name of the person who signs' }).fill('Ada Quill, and more');
  // With the last word it is another paper, whose doubts are told anew.
  await box.click();
  await expect(page.getByRole('alertdialog')).toContainText('Before You Sign');
});

test('the message of an answer waits until the report is left', async ({ phone, page, office }) => {
  test.slow();
  await office.changeCode('SurveySummary', { ccomments: 'reviews;;text;ClientFeedback' });
  await open(phone, 'SurveySummary');
  const tavu = await phone.tavu();
  const chat = () => tavu.evaluate(({ database }) => database.q({ table: 'Chat' }));
  const messages = async () => (await chat()).filter(({ chsubject }) => chsubject.includes('us again'));
  await phone.tap('Sign here');
  await sign(phone);
  await page.getByRole('textbox', { name: 'What could be better?' }).fill('Nothing');
  for (const name of ['Poor', 'No']) await phone.tap(name);
  const filed = async () => {
    const files = await tavu.evaluate(({ database }) => database.q({ table: 'File' }));
    const row = files.findLast(({ fidesc }) => fidesc === 'Survey summary');
    return row ? pdfText(page, row.fidata) : '';
  };
  await expect.poll(filed, { timeout: 45_000 }).toMatch(/us again\? No (?!Answer)/);
  expect(await messages()).toHaveLength(0);
  await phone.open('about.html');
  await expect.poll(messages).toHaveLength(1);
});
