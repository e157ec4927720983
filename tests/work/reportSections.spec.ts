import { pdfText } from '../support/pdfText';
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
  expect(text).toContain('Total Charges 1872.00 312.00 VAT 312.00 Amount Paid 500.00 Amount Due 1372.00');
  expect(text).toMatch(/Tape\D* 6 4/i);
  expect(text.match(/Wardrobe carton[^a-z]* 5 0/gi)).toHaveLength(1);
  expect(text).toMatch(/1\. Loading KB .*? 8 \d+ 2\. Delivery/);
  expect(text).toContain('Total 141 42.50');
  expect(text).toMatch(/Special Items Item Dest Qty \D*piano\D* Residence 1/i);
  expect(text).not.toContain('5760.00');
});

test('the packed goods are listed with their marks', async ({ phone }) => {
  await open(phone, 'InventoryListingCheckOff');
  const marks = await printed(phone, 'Checked items');
  expect(marks.match(/ Y N\b/g)).toHaveLength(8);
  expect(marks).toContain('M Item flagged as Missing');
});

test('a payment is printed with its receipt, the crew with its hours', async ({ phone }) => {
  await open(phone, 'Receipt');
  expect(await printed(phone, 'Receipt')).toMatch(/Deposit .*11:20 .*Payment Type: Cash Amount: 500.00/);

  await phone.open('about.html');
  await open(phone, 'CrewHours');
  expect(await printed(phone, 'Hours of the crew')).toMatch(/Timesheet .*Jo Smith 08:00 .*Karim Bell 08:00/);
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
