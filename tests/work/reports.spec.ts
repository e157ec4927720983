import { sendAllFiles, sign } from '../support/media';
import { expect, type Phone, test } from '../support/phone';
import { readPdfPages, readPdfText } from '../support/readPdf';

async function readFiles(phone: Phone, type: string) {
  const appModules = await phone.appModules();
  const files = await appModules.evaluate(({ database }) => database.q({ table: 'File' }));
  return files.filter(({ fitype }) => fitype === type);
}

/** The oldest PDF comes first. */
async function printAndReadPdfs(phone: Phone, title: string) {
  await phone.tap('PDF');
  await phone.tap('Close');
  return (await readFiles(phone, 'Report')).filter(({ fidesc }) => fidesc === title);
}

const signatureBox = (phone: Phone, caption: string) =>
  phone.page.getByRole('group', { name: caption }).getByRole('button');

async function signAs(phone: Phone, caption: string): Promise<void> {
  await signatureBox(phone, caption).click();
  await sign(phone);
}

/** While the report is loading, its box has the same text, but is disabled. */
async function expectUnsigned(phone: Phone): Promise<void> {
  await expect(signatureBox(phone, 'Client Signature')).toBeEnabled();
  await expect(signatureBox(phone, 'Client Signature')).toHaveText('Sign here');
}

/**
 * Returns texts such as "Quotation 1". The fingerprint (`fimark`) has one part for the text of the document, and one
 * for each signature.
 */
const countSignatures = async (phone: Phone) =>
  (await readFiles(phone, 'Report')).map(({ fidesc, fimark }) => `${fidesc} ${fimark.split(' ').length - 1}`);

async function openReport(phone: Phone, report: string, job: string): Promise<void> {
  await phone.open(`reports.html?isJob=true&report=${report}`, { job });
  await expect(phone.page.locator('#reportJob')).toContainText(job);
}

test('a signature is added to the PDF of a quotation, e-mailed with it, and stays valid until a price changes', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('reports.html?isJob=true', { job: 'R10234' });
  await phone.tap('Quotation');
  await phone.tap('Run');
  await expect(page.locator('#TavuReportClosing')).toHaveText('This offer holds for 30 days.');
  const [unsigned] = await printAndReadPdfs(phone, 'Quotation');

  await phone.setOffline(true);
  await signAs(phone, 'Client Signature');
  // The signed document replaces the unsigned one, and has the signature as one more picture.
  const [signed, ...otherPdfs] = await printAndReadPdfs(phone, 'Quotation');
  expect([signed!.tableID, otherPdfs]).toEqual([unsigned!.tableID, []]);
  const countPictures = async (pdf: string) =>
    (await readPdfPages(page, pdf)).reduce((sum, pdfPage) => sum + pdfPage.pictures, 0);
  expect(await countPictures(signed!.fidata)).toBe((await countPictures(unsigned!.fidata)) + 1);
  expect(await readPdfText(page, signed!.fidata)).toMatch(
    /R10234.*We are pleased.*Quote Acceptance.*Surveyor Signature/s,
  );
  expect((await readPdfPages(page, signed!.fidata)).at(-1)!.text).toContain('This offer holds for 30 days.');

  await phone.setOffline(false);
  await phone.tap('Email');
  await phone.tap('Send');
  const readSentEmail = async () =>
    (await office.readRows('Chat')).find(({ chsubject }) => chsubject === 'R10234 - Quotation');
  await expect.poll(readSentEmail).toMatchObject({ chattachments: `${signed!.fifilename}.pdf` });
  const officeFiles = (await office.readRows('File')).filter(({ fidesc }) => fidesc === 'Quotation');
  expect(officeFiles.map(({ fidata }) => fidata)).toEqual([signed!.fidata]);

  const runSql = async (query: string) =>
    (await phone.appModules()).evaluate(({ database }, query) => database.qp({ query }), query);
  const countPdfs = async () => (await printAndReadPdfs(phone, 'Quotation')).length;
  await page.reload();
  await phone.expectTodaysWork();
  // `runSql` leaves no entry in the change log. The next sync would overwrite its changes with the server's values.
  await phone.stopTimers();
  await openReport(phone, 'Quotation', 'R10234');
  await expect(signatureBox(phone, 'Client Signature').getByRole('img')).toBeVisible();
  expect(await countPdfs()).toBe(1);
  // The signature stays valid when the e-mail address, a payment or only the format of a number has changed.
  await runSql("UPDATE Removal SET remail = 'ines@new.example' WHERE rnumber = 'R10234'");
  await runSql("UPDATE Custinvd SET cidqty = cidqty || '.00' WHERE cidqty NOT LIKE '%.%'");
  await runSql("UPDATE Custinvh SET cihdeposit = '600', cihreceipt = '' WHERE rpidnumber = 'R10234'");
  await openReport(phone, 'Quotation', 'R10234');
  const [, corrected] = await printAndReadPdfs(phone, 'Quotation');
  expect(await readPdfText(page, corrected!.fidata)).toMatch(/ines@new.example.*Amount Paid 600.00/);
  expect(await countPictures(corrected!.fidata)).toBe(await countPictures(signed!.fidata));

  // With another price, the customer has to sign again.
  const setPrice = (price: string) => runSql(`UPDATE Custinvd SET cidvalue = '${price}' WHERE ciddesc = 'Removal'`);
  await setPrice('2440.00');
  await openReport(phone, 'Quotation', 'R10234');
  await expectUnsigned(phone);
  expect(await countPdfs()).toBe(3);

  // The e-mail contains the price on the screen, although another one has been stored since. A document that was sent
  // is never replaced.
  await setPrice('2540.00');
  for (const name of ['Email', 'Send']) await phone.tap(name);
  await page.locator('.message').getByRole('button', { name: 'OK' }).click();
  await openReport(phone, 'Quotation', 'R10234');
  const allPdfs = await printAndReadPdfs(phone, 'Quotation');
  expect(allPdfs.map(({ fidata }) => fidata).slice(0, 2)).toEqual([signed!.fidata, corrected!.fidata]);
  const latestTexts = await Promise.all(allPdfs.slice(2).map(async ({ fidata }) => readPdfText(page, fidata)));
  expect(latestTexts).toEqual([expect.stringContaining('2440.00'), expect.stringContaining('2540.00')]);
});

test('if the app ends right after a report was signed, the next start writes its PDF, which later gets the second signature', async ({
  phone,
  page,
  office,
}) => {
  await openReport(phone, 'JobSummary', 'R10234');
  await signAs(phone, 'Client Signature');
  await expect
    .poll(async () => (await readFiles(phone, 'Signature')).map(({ fidesc }) => fidesc))
    .toContain('Client Signature Job summary');
  await page.reload();
  await phone.expectTodaysWork();
  await expect.poll(() => countSignatures(phone)).toEqual(['Job summary 1']);
  const [signed] = await readFiles(phone, 'Report');
  // The logo, the job's two photos and the signature.
  expect((await readPdfPages(page, signed!.fidata)).reduce((sum, { pictures }) => sum + pictures, 0)).toBe(4);

  await sendAllFiles(phone);
  await openReport(phone, 'JobSummary', 'R10234');
  await signAs(phone, 'Crew Signature');
  await expect.poll(() => countSignatures(phone)).toEqual(['Job summary 2']);
  await expect.poll(() => readFiles(phone, 'Draft')).toEqual([]);
  await sendAllFiles(phone);
  const officeReports = (await office.readRows('File')).filter(({ fitype }) => fitype === 'Report');
  expect(officeReports).toMatchObject([{ fidesc: 'Job summary', fidetails: '', firef: '' }]);
});

test('a signature belongs to one diary entry of the job, stays if the items are grouped differently, and can be deleted', async ({
  phone,
  page,
}) => {
  const clientSignature = signatureBox(phone, 'Client Signature');
  const openList = async (group: string, entryId: string) => {
    const appModules = await phone.appModules();
    await appModules.evaluate(async ({ diary, setCurrentDiary }, entryId) => {
      await setCurrentDiary((await diary.getByMid(entryId))[0]?.tableID);
    }, entryId);
    await phone.open('reports.html?isJob=true&diary=true');
    await phone.tap('Inventory as packed');
    await page.getByRole('textbox', { name: 'Group By' }).fill(group);
    await phone.tap('Run');
  };
  await phone.open('about.html', { job: 'R10234' });
  await openList('Room', '3001');
  await signAs(phone, 'Client Signature');
  await openList('Destination', '3001');
  await expect(clientSignature.getByRole('img')).toBeVisible();
  await openList('Room', '3007');
  await expectUnsigned(phone);
  await openList('Room', '3001');
  await clientSignature.click();
  for (const name of ['Clear', 'Delete']) await phone.tap(name);
  const signaturesOfFirstEntry = async () =>
    (await countSignatures(phone)).filter((titleAndCount) => titleAndCount.includes('3001'));
  await expect.poll(signaturesOfFirstEntry).toEqual(['Inventory as packed-3001 0']);
});

test('a receipt has to be signed again when a second payment is on it', async ({ phone, page }) => {
  const enterPayment = async (amount: string) => {
    await page.getByLabel('Amount', { exact: true }).fill(amount);
    await phone.tap('Save');
    await expect(page.locator('#reportDiary')).toContainText(amount);
  };
  await phone.open('account.html', { job: 'R10260' });
  await phone.tap('Receipt');
  await enterPayment('400.00');
  await signAs(phone, 'Client Signature');
  await expect(signatureBox(phone, 'Client Signature').getByRole('img')).toBeVisible();
  await phone.open('account.html');
  await phone.tap('Receipt');
  await phone.tap('New Payment');
  await enterPayment('120.50');
  await expectUnsigned(phone);
});

test('if a report has to be signed each time, only its own signature is removed, not those of other jobs and reports', async ({
  phone,
  office,
}) => {
  await office.editCode('Docket', { ccomments: 'refreshsignature;;text;Yes' });
  const signedReports = [
    ['Docket', 'R10234'],
    ['Quotation', 'R10251'],
    ['Docket', 'R10251'],
  ] as const;
  for (const [report, job] of signedReports) {
    await openReport(phone, report, job);
    await signAs(phone, 'Client Signature');
    await expect(signatureBox(phone, 'Client Signature').getByRole('img')).toBeVisible();
  }
  await phone.open('about.html');
  await openReport(phone, 'Docket', 'R10251');
  await expectUnsigned(phone);
  const remaining = (await readFiles(phone, 'Signature')).filter(({ firef }) => firef.endsWith('_canvasSigClient'));
  expect(remaining.map(({ firef, rpidnumber }) => `${rpidnumber} ${firef}`).slice(-2)).toEqual([
    'R10234 Docket_canvasSigClient',
    'R10251 Quotation_canvasSigClient',
  ]);
  await phone.tap('PDF');
  await phone.tap('Close');
  expect(await countSignatures(phone)).toEqual(['Docket 1', 'Quotation 1', 'Docket 1', 'Docket 0']);
});

test('a report is about the job whose number the user enters, and the office’s texts and styles can’t affect the app', async ({
  phone,
  page,
  office,
}) => {
  await office.editCode('TavuReportOpeningDocket', { ccomments: '&ltb onclick="x()"&gtFrom&lt/b&gt <Branch Name>' });
  // These styles try to fetch pictures from another server, and to hide parts of the app.
  const stylesWithPictures = String.raw`#divReportPrint { --a: u\72l(http://stranger.example/a); background: var(--a) }
    #divReportPrint { background: var(--none, image-set("http://stranger.example/b" 1x)) }`;
  const stylesOutsideReport = '} header, .command, #reportTitle { display: none } #TavuReportOpening b { color: red }';
  await office.editRow('Code', {
    ctype: 'Setting',
    ccode: 'ReportCss',
    cvalue: 'Yes',
    ccomments: `i {} .command, #reportTitle { display: none } ${stylesWithPictures} ${stylesOutsideReport}`,
  });
  const foreignRequests: string[] = [];
  page.on('request', (request) => void (request.url().includes('stranger') && foreignRequests.push(request.url())));
  await phone.open('reports.html', { job: 'R10234' });
  await phone.tap('Docket');
  await page.getByLabel('Job', { exact: true }).fill('R10251');
  await phone.tap('Run');
  await expect(page.locator('#TavuReportOpening')).toContainText(/From \w/);
  await expect(page.locator('#TavuReportOpening b')).toHaveCSS('color', 'rgb(255, 0, 0)');
  await expect(page.locator('#divReportPrint [onclick], #reportTitle:visible')).toHaveCount(0);
  expect(foreignRequests).toEqual([]);
  const [pdf] = await printAndReadPdfs(phone, 'Docket');
  expect(pdf!.rpidnumber).toBe('R10251');
  expect(await readPdfText(page, pdf!.fidata)).not.toMatch(/R10234|Docket/);
});

test('a report that the office creates needs all changes of the job, so the app offers to send them first', async ({
  phone,
  page,
}) => {
  await phone.open('reports.html', { job: 'R10234' });
  await phone.stopTimers();
  const requestReport = async () => {
    for (const name of ['Server', 'Inventory (made by the office)', 'Run']) await phone.tap(name);
  };
  await requestReport();
  await phone.tap('Close');
  await phone.tap('Saved');
  await expect(page.locator('#savedList .item').first()).toContainText('made by the office');

  await phone.saveJobNote('R10234', 'Mind the cat');
  const countBefore = (await readFiles(phone, 'Report')).length;
  await requestReport();
  await phone.tap('Cancel');
  expect(await phone.send()).toBe(true);
  // A new item is a pending change, too. The id of its row isn't the one of a file, so it can't be taken for a photo.
  await phone.addItem('R10234', 'Harp');
  await requestReport();
  await phone.tap('Sync First');
  const appModules = await phone.appModules();
  await expect
    .poll(() => appModules.evaluate(({ navigate }) => navigate.getCurrent()))
    .toContain('sync.html?jobSearch=R10234');
  expect(await readFiles(phone, 'Report')).toHaveLength(countBefore);
});

test('the label and the condition report of a warehouse object don’t belong to the job that is open', async ({
  phone,
  page,
  office,
}) => {
  await phone.startWork('KB');
  await phone.open('searchObject.html', { job: 'R10234' });
  await page.getByRole('textbox').fill('20001A');
  await page.keyboard.press('Enter');
  await page.locator('.list .row').first().click();
  await phone.tap('Label');
  await phone.tap('Close');
  const label = (await readFiles(phone, 'Report')).find(({ fidesc }) => fidesc === 'Object Label.pdf');
  expect(await readPdfText(page, label!.fidata)).toContain('20001A');
  expect(label!.rpidnumber).toBe('');

  for (const name of ['Reports', 'Condition of an object', 'Run']) await phone.tap(name);
  const [pdf] = await printAndReadPdfs(phone, 'Condition of an object-20001A');
  expect(pdf).toMatchObject({ firef: expect.stringMatching(/./), rpidnumber: '' });
  expect(await readPdfText(page, pdf!.fidata)).not.toContain('Hartmann');

  await phone.tap('Email');
  const to = page.getByRole('textbox', { name: 'To', exact: true });
  await expect(to).toHaveValue('');
  await to.fill('loans@museum.example');
  await phone.tap('Send');
  const readSentEmail = async () => (await office.readRows('Chat')).find(({ chto }) => chto === 'loans@museum.example');
  await expect.poll(readSentEmail).toMatchObject({ rpidnumber: '' });
  // The app notes each e-mail in the diary.
  const readDiary = async () => (await phone.appModules()).evaluate(({ database }) => database.q({ table: 'Diary' }));
  const readEmailEntry = async () => (await readDiary()).find(({ ddtype }) => ddtype === 'Email');
  await expect.poll(readEmailEntry).toMatchObject({ rpidnumber: '' });
});
