import { sendAllFiles, sign } from '../support/media';
import { expect, type Phone, test } from '../support/phone';
import { readPdfPages, readPdfText } from '../support/readPdf';

async function files(phone: Phone, type: string) {
  const appModules = await phone.appModules();
  const rows = await appModules.evaluate(({ database }) => database.q({ table: 'File' }));
  return rows.filter(({ fitype }) => fitype === type);
}

/** Presses "PDF", and answers the stored files of that title. */
async function pdfs(phone: Phone, title: string) {
  await phone.tap('PDF');
  await phone.tap('Close');
  return (await files(phone, 'Report')).filter(({ fidesc }) => fidesc === title);
}

const box = (phone: Phone, caption: string) => phone.page.getByRole('group', { name: caption }).getByRole('button');

async function signAs(phone: Phone, caption: string): Promise<void> {
  await box(phone, caption).click();
  await sign(phone);
}

/** While a paper is loading, its boxes say the same, but can't be tapped. */
async function seeUnsigned(phone: Phone): Promise<void> {
  await expect(box(phone, 'Client Signature')).toBeEnabled();
  await expect(box(phone, 'Client Signature')).toHaveText('Sign here');
}

/** How many signatures each stored report has. */
const signatures = async (phone: Phone) =>
  (await files(phone, 'Report')).map(({ fidesc, fimark }) => `${fidesc} ${fimark.split(' ').length - 1}`);

async function run(phone: Phone, report: string, job: string): Promise<void> {
  await phone.open(`reports.html?isJob=true&report=${report}`, { job });
  await expect(phone.page.locator('#reportJob')).toContainText(job);
}

test('a quotation is signed without a network, and e-mailed with its signature', async ({ phone, page, office }) => {
  await phone.open('reports.html?isJob=true', { job: 'R10234' });
  await phone.tap('Quotation');
  await phone.tap('Run');
  await expect(page.locator('#TavuReportClosing')).toHaveText('This offer holds for 30 days.');
  const [unsigned] = await pdfs(phone, 'Quotation');

  await phone.setOffline(true);
  await signAs(phone, 'Client Signature');
  const [signed, ...others] = await pdfs(phone, 'Quotation');
  expect([signed!.tableID, others]).toEqual([unsigned!.tableID, []]);
  const pictures = async (data: string) => (await readPdfPages(page, data)).reduce((sum, one) => sum + one.pictures, 0);
  expect(await pictures(signed!.fidata)).toBe((await pictures(unsigned!.fidata)) + 1);
  expect(await readPdfText(page, signed!.fidata)).toMatch(
    /R10234.*We are pleased.*Quote Acceptance.*Surveyor Signature/s,
  );
  expect((await readPdfPages(page, signed!.fidata)).at(-1)!.text).toContain('This offer holds for 30 days.');

  await phone.setOffline(false);
  await phone.tap('Email');
  await phone.tap('Send');
  const sent = async () => (await office.readRows('Chat')).find(({ chsubject }) => chsubject === 'R10234 - Quotation');
  await expect.poll(sent).toMatchObject({ chattachments: `${signed!.fifilename}.pdf` });
  const received = (await office.readRows('File')).filter(({ fidesc }) => fidesc === 'Quotation');
  expect(received.map(({ fidata }) => fidata)).toEqual([signed!.fidata]);

  const change = async (query: string) =>
    (await phone.appModules()).evaluate(({ database }, text) => database.qp({ query: text }), query);
  const numberOfPdfs = async () => (await pdfs(phone, 'Quotation')).length;
  await page.reload();
  await phone.expectTodaysWork();
  // What the start brings would take back the changes that are made here without a trace.
  await phone.stopTimers();
  await run(phone, 'Quotation', 'R10234');
  await expect(box(phone, 'Client Signature').getByRole('img')).toBeVisible();
  expect(await numberOfPdfs()).toBe(1);
  await change("UPDATE Removal SET remail = 'ines@new.example' WHERE rnumber = 'R10234'");
  await change("UPDATE Custinvd SET cidqty = cidqty || '.00' WHERE cidqty NOT LIKE '%.%'");
  await change("UPDATE Custinvh SET cihdeposit = '600', cihreceipt = '' WHERE rpidnumber = 'R10234'");
  await run(phone, 'Quotation', 'R10234');
  const [, corrected] = await pdfs(phone, 'Quotation');
  expect(await readPdfText(page, corrected!.fidata)).toMatch(/ines@new.example.*Amount Paid 600.00/);
  expect(await pictures(corrected!.fidata)).toBe(await pictures(signed!.fidata));

  const raise = (price: string) => change(`UPDATE Custinvd SET cidvalue = '${price}' WHERE ciddesc = 'Removal'`);
  await raise('2440.00');
  await run(phone, 'Quotation', 'R10234');
  await seeUnsigned(phone);
  expect(await numberOfPdfs()).toBe(3);

  // What the screen shows is what leaves, and what has left stays.
  await raise('2540.00');
  for (const name of ['Email', 'Send']) await phone.tap(name);
  await page.locator('.message').getByRole('button', { name: 'OK' }).click();
  await run(phone, 'Quotation', 'R10234');
  const all = await pdfs(phone, 'Quotation');
  expect(all.map(({ fidata }) => fidata).slice(0, 2)).toEqual([signed!.fidata, corrected!.fidata]);
  const prices = await Promise.all(all.slice(2).map(async ({ fidata }) => readPdfText(page, fidata)));
  expect(prices).toEqual([expect.stringContaining('2440.00'), expect.stringContaining('2540.00')]);
});

test('a paper that was signed just before the app ended has its signature at the next start, and the second makes no other', async ({
  phone,
  page,
  office,
}) => {
  await run(phone, 'JobSummary', 'R10234');
  await signAs(phone, 'Client Signature');
  await expect
    .poll(async () => (await files(phone, 'Signature')).map(({ fidesc }) => fidesc))
    .toContain('Client Signature Job summary');
  await page.reload();
  await phone.expectTodaysWork();
  await expect.poll(() => signatures(phone)).toEqual(['Job summary 1']);
  const [signed] = await files(phone, 'Report');
  // The logo, the job's two photos and the signature.
  expect((await readPdfPages(page, signed!.fidata)).reduce((sum, { pictures }) => sum + pictures, 0)).toBe(4);

  await sendAllFiles(phone);
  await run(phone, 'JobSummary', 'R10234');
  await signAs(phone, 'Crew Signature');
  await expect.poll(() => signatures(phone)).toEqual(['Job summary 2']);
  await expect.poll(() => files(phone, 'Draft')).toEqual([]);
  await sendAllFiles(phone);
  const received = (await office.readRows('File')).filter(({ fitype }) => fitype === 'Report');
  expect(received).toMatchObject([{ fidesc: 'Job summary', fidetails: '', firef: '' }]);
});

test('a signature is good for its visit, however the goods are listed, and leaves with its paper', async ({
  phone,
  page,
}) => {
  const client = box(phone, 'Client Signature');
  const list = async (group: string, ddid: string) => {
    const appModules = await phone.appModules();
    await appModules.evaluate(async ({ diary, setCurrentDiary }, key) => {
      await setCurrentDiary((await diary.getByMid(key))[0]?.tableID);
    }, ddid);
    await phone.open('reports.html?isJob=true&diary=true');
    await phone.tap('Inventory as packed');
    await page.getByRole('textbox', { name: 'Group By' }).fill(group);
    await phone.tap('Run');
  };
  await phone.open('about.html', { job: 'R10234' });
  await list('Room', '3001');
  await signAs(phone, 'Client Signature');
  await list('Destination', '3001');
  await expect(client.getByRole('img')).toBeVisible();
  await list('Room', '3007');
  await seeUnsigned(phone);
  await list('Room', '3001');
  await client.click();
  for (const name of ['Clear', 'Delete']) await phone.tap(name);
  const own = async () => (await signatures(phone)).filter((paper) => paper.includes('3001'));
  await expect.poll(own).toEqual(['Inventory as packed-3001 0']);
});

test('a receipt is signed for the payments on it: a second one wants its own signature', async ({ phone, page }) => {
  const pay = async (amount: string) => {
    await page.getByLabel('Amount', { exact: true }).fill(amount);
    await phone.tap('Save');
    await expect(page.locator('#reportDiary')).toContainText(amount);
  };
  await phone.open('account.html', { job: 'R10260' });
  await phone.tap('Receipt');
  await pay('400.00');
  await signAs(phone, 'Client Signature');
  await expect(box(phone, 'Client Signature').getByRole('img')).toBeVisible();
  await phone.open('account.html');
  await phone.tap('Receipt');
  await phone.tap('New Payment');
  await pay('120.50');
  await seeUnsigned(phone);
});

test('a report that is signed anew each time leaves other jobs and reports theirs', async ({ phone, office }) => {
  await office.editCode('Docket', { ccomments: 'refreshsignature;;text;Yes' });
  const signedAt = [
    ['Docket', 'R10234'],
    ['Quotation', 'R10251'],
    ['Docket', 'R10251'],
  ] as const;
  for (const [report, job] of signedAt) {
    await run(phone, report, job);
    await signAs(phone, 'Client Signature');
    await expect(box(phone, 'Client Signature').getByRole('img')).toBeVisible();
  }
  await phone.open('about.html');
  await run(phone, 'Docket', 'R10251');
  await seeUnsigned(phone);
  const left = (await files(phone, 'Signature')).filter(({ firef }) => firef.endsWith('_canvasSigClient'));
  expect(left.map(({ firef, rpidnumber }) => `${rpidnumber} ${firef}`).slice(-2)).toEqual([
    'R10234 Docket_canvasSigClient',
    'R10251 Quotation_canvasSigClient',
  ]);
  await phone.tap('PDF');
  await phone.tap('Close');
  expect(await signatures(phone)).toEqual(['Docket 1', 'Quotation 1', 'Docket 1', 'Docket 0']);
});

test('a typed job number decides whose report it is; the office’s texts stay inside it', async ({
  phone,
  page,
  office,
}) => {
  await office.editCode('TavuReportOpeningDocket', { ccomments: '&ltb onclick="x()"&gtFrom&lt/b&gt <Branch Name>' });
  const fetching = String.raw`#divReportPrint { --a: u\72l(http://stranger.example/a); background: var(--a) }
    #divReportPrint { background: var(--none, image-set("http://stranger.example/b" 1x)) }`;
  const css = '} header, .command, #reportTitle { display: none } #TavuReportOpening b { color: red }';
  await office.editRow('Code', {
    ctype: 'Setting',
    ccode: 'ReportCss',
    cvalue: 'Yes',
    ccomments: `i {} .command, #reportTitle { display: none } ${fetching} ${css}`,
  });
  const strangers: string[] = [];
  page.on('request', (request) => void (request.url().includes('stranger') && strangers.push(request.url())));
  await phone.open('reports.html', { job: 'R10234' });
  await phone.tap('Docket');
  await page.getByLabel('Job', { exact: true }).fill('R10251');
  await phone.tap('Run');
  await expect(page.locator('#TavuReportOpening')).toContainText(/From \w/);
  await expect(page.locator('#TavuReportOpening b')).toHaveCSS('color', 'rgb(255, 0, 0)');
  await expect(page.locator('#divReportPrint [onclick], #reportTitle:visible')).toHaveCount(0);
  expect(strangers).toEqual([]);
  const [pdf] = await pdfs(phone, 'Docket');
  expect(pdf!.rpidnumber).toBe('R10251');
  expect(await readPdfText(page, pdf!.fidata)).not.toMatch(/R10234|Docket/);
});

test('the office makes a report, once it has all changes of the job', async ({ phone, page }) => {
  await phone.open('reports.html', { job: 'R10234' });
  await phone.stopTimers();
  const ask = async () => {
    for (const name of ['Server', 'Inventory (made by the office)', 'Run']) await phone.tap(name);
  };
  await ask();
  await phone.tap('Close');
  await phone.tap('Saved');
  await expect(page.locator('#savedList .item').first()).toContainText('made by the office');

  await phone.saveJobNote('R10234', 'Mind the cat');
  const before = (await files(phone, 'Report')).length;
  await ask();
  await phone.tap('Cancel');
  expect(await phone.send()).toBe(true);
  // Goods are a change, too. Unlike the job's, their row has a number that no file has.
  await phone.addItem('R10234', 'Harp');
  await ask();
  await phone.tap('Sync First');
  const appModules = await phone.appModules();
  await expect
    .poll(() => appModules.evaluate(({ navigate }) => navigate.getCurrent()))
    .toContain('sync.html?jobSearch=R10234');
  expect(await files(phone, 'Report')).toHaveLength(before);
});

test('an object of the warehouse gets its label and its condition report, whichever job is current', async ({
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
  const label = (await files(phone, 'Report')).find(({ fidesc }) => fidesc === 'Object Label.pdf');
  expect(await readPdfText(page, label!.fidata)).toContain('20001A');
  expect(label!.rpidnumber).toBe('');

  for (const name of ['Reports', 'Condition of an object', 'Run']) await phone.tap(name);
  const [pdf] = await pdfs(phone, 'Condition of an object-20001A');
  expect(pdf).toMatchObject({ firef: expect.stringMatching(/./), rpidnumber: '' });
  expect(await readPdfText(page, pdf!.fidata)).not.toContain('Hartmann');

  await phone.tap('Email');
  const to = page.getByRole('textbox', { name: 'To', exact: true });
  await expect(to).toHaveValue('');
  await to.fill('loans@museum.example');
  await phone.tap('Send');
  const sent = async () => (await office.readRows('Chat')).find(({ chto }) => chto === 'loans@museum.example');
  await expect.poll(sent).toMatchObject({ rpidnumber: '' });
  const entries = async () => (await phone.appModules()).evaluate(({ database }) => database.q({ table: 'Diary' }));
  const ofMail = async () => (await entries()).find(({ ddtype }) => ddtype === 'Email');
  await expect.poll(ofMail).toMatchObject({ rpidnumber: '' });
});
