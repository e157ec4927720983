import { appModulesOf } from '../support/appModules';
import { checkOffScreen } from '../support/checkOff';
import { expect, Phone, test as phoneTest } from '../support/phone';
import { spaceOutTaps } from '../support/taps';

const JOB = 'R10234';

/** The phone of KB, who works on the same jobs. */
const test = phoneTest.extend<{ colleague: Phone }>({
  async colleague({ browser, address, office }, use) {
    const context = await browser.newContext({ baseURL: address, viewport: { width: 390, height: 844 } });
    await spaceOutTaps(context);
    await use(new Phone(await context.newPage(), office));
    await context.close();
  },
});

/** Both have worked without a network: one sends, then the other, then both hear. */
async function send(...crew: Phone[]): Promise<void> {
  for (const phone of [...crew, ...crew]) {
    await phone.setOffline(false);
    await expect.poll(() => phone.send()).toBe(true);
  }
}

for (const first of ['phone', 'colleague'] as const) {
  const inOrder = (phone: Phone, colleague: Phone) => (first === 'phone' ? [phone, colleague] : [colleague, phone]);

  test(`one corrects a man's start, the other his finish: his hours follow from both, ${first} first`, async ({
    phone,
    colleague,
    office,
  }) => {
    const line = ({ page }: Phone) => page.locator('#timesheetList .row').filter({ hasText: 'Karim Bell' });
    const corrections = [
      [phone, 'JS', 'Start', '09:00'],
      [colleague, 'KB', 'Finish', '17:00'],
    ] as const;
    for (const [one, user, label, time] of corrections) {
      await one.open('timesheet.html?isJob=true', { job: JOB, user });
      await one.setOffline(true);
      await line(one).click();
      await one.tap('Edit');
      const field = one.page.getByRole('dialog').getByLabel(label, { exact: true });
      await field.fill(time);
      await field.blur();
      await one.tap('Save');
      // The entry's own times stay as they are.
      await one.page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
    }
    await send(...inOrder(phone, colleague));
    for (const one of [phone, colleague]) await expect(line(one)).toContainText(/09:00\s+0\s+17:00\s+8.00/);
    const lines = await office.readRows('Remcost');
    const hours = lines.filter(({ rcdesc, rpidnumber }) => rcdesc === 'Karim Bell' && rpidnumber === JOB);
    expect(hours.map(({ rcstart, rcfinish, rcact }) => [rcstart, rcfinish, Number(rcact)])).toContainEqual([
      '09:00',
      '17:00',
      8,
    ]);
  });

  test(`each adds a check and works in it: both stand on both phones, ${first} first`, async ({ phone, colleague }) => {
    const work = [
      [phone, 'JS', 'Into store', [1, 2]],
      [colleague, 'KB', 'Second van', [2, 3, 4]],
    ] as const;
    for (const [one, user, name, pieces] of work) {
      await one.open('home.html', { job: JOB, user });
      const page = checkOffScreen(one);
      await page.open(JOB);
      await one.setOffline(true);
      await one.tap('Add Check');
      const type = one.page.getByRole('dialog').getByLabel('Type', { exact: true });
      await type.fill(name);
      await type.blur();
      await one.tap('Save');
      for (const piece of pieces) await page.tile(piece).click();
      await page.expectCount(name, pieces.length, 35);
    }
    await send(...inOrder(phone, colleague));
    for (const one of [phone, colleague]) {
      for (const [, , name, pieces] of work) await checkOffScreen(one).expectCount(name, pieces.length, 35);
    }
  });
}

const SIDEBOARD = '50094';

/** Writes into a piece, or deletes it, as its buttons do. */
const work = async ({ page }: Phone, riid: string, cells?: Record<string, string>): Promise<void> =>
  (await appModulesOf(page)).evaluate(
    async ({ remcost }, [id, changes]) => {
      const [piece] = await remcost.get({ riid: id });
      await (changes ? remcost.save({ ...changes, tableID: piece!.tableID }) : remcost.del(piece!.tableID));
    },
    [riid, cells] as const,
  );

test('what a colleague whose clock is slow corrects or deletes stands, and what one deletes while it is being sent is gone', async ({
  phone,
  colleague,
  office,
}) => {
  const pieceIn = async (riid: string) => (await office.readRows('Reminvent')).find((row) => row.riid === riid);
  const wrong = { rcest: '7', rccomments: 'Is this a double?', rcmarkoff1: 'Y' };
  const right = { rcest: '1', rccomments: '', rcmarkoff1: '' };
  await phone.open('inventory.html', { job: JOB, user: 'JS' });
  await colleague.page.clock.setSystemTime(Date.now() - 3 * 60_000);
  await colleague.open('inventory.html', { job: JOB, user: 'KB' });
  for (const riid of [SIDEBOARD, '50095']) await work(phone, riid, wrong);
  await send(phone, colleague);
  // Nobody corrects by hand in the very second in which he hears.
  await colleague.page.waitForTimeout(5000);
  await work(colleague, SIDEBOARD, right);
  await work(colleague, '50095');
  await send(colleague, phone, phone);
  expect([await pieceIn(SIDEBOARD), await pieceIn('50095')]).toEqual([expect.objectContaining(right), undefined]);

  await work(phone, SIDEBOARD, { rccondition: 'Dent' });
  await office.simulateFault({ slow: 60_000 });
  const { result } = await phone.startSending();
  await work(phone, SIDEBOARD);
  await office.simulateFault({});
  await result;
  await send(phone, colleague);
  expect(await pieceIn(SIDEBOARD)).toBeUndefined();
});

test('who has the notes of a job open while a colleague adds a line keeps both', async ({
  phone,
  colleague,
  office,
}) => {
  const notes = ({ page }: Phone) => page.getByRole('dialog').getByLabel('Crew Notes', { exact: true });
  for (const [one, user] of [
    [phone, 'JS'],
    [colleague, 'KB'],
  ] as const) {
    await one.open('jobDetails.html', { job: JOB, user });
    await one.page.locator('.card', { hasText: 'Notes' }).getByRole('button', { name: 'Edit' }).click();
    await notes(one).fill(`${await notes(one).inputValue()}\n${user} has a key.`);
  }
  await colleague.tap('Save');
  await send(colleague);
  expect(await phone.send()).toBe(true);
  await phone.tap('Save');
  await send(phone, colleague);
  const job = (await office.readRows('Removal')).find(({ rnumber }) => rnumber === JOB);
  expect(job?.rsmspecial).toMatch(/KB has a key\.\nJS has a key\.$/);
});
