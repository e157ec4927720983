/*
 * Runs two signed-in phones against one office and checks that changes made on both survive being
 * merged. In most tests, both devices edit the same data before either has the other's change,
 * then `syncAll` sends from them in a chosen order, and the tests read the phones' screens or the
 * office's rows. The first two tests are registered once per sender order. The later ones change
 * rows through the app's own modules or leave a form open, to get a timing that taps alone would
 * hardly produce.
 */
import { appModulesOf } from '../support/appModules';
import { checkOffScreen } from '../support/checkOff';
import { expect, Phone, test as phoneTest } from '../support/phone';
import { spaceOutTaps } from '../support/taps';

const JOB = 'R10234';

/** `phone` belongs to Jo Smith (JS), and `colleague` to Karim Bell (KB), who works on the same jobs. */
const test = phoneTest.extend<{ colleague: Phone }>({
  // A browser context of its own gives the colleague separate storage, so the two sign-ins can't
  // mix, and one phone can go offline without the other. Both phones share the same `office`. What
  // follows `use` runs when the test has ended.
  async colleague({ browser, address, office }, use) {
    const context = await browser.newContext({ baseURL: address, viewport: { width: 390, height: 844 } });
    await spaceOutTaps(context);
    await use(new Phone(await context.newPage(), office));
    await context.close();
  },
});

/** Each phone sends twice, so that it also receives the changes of the others. */
async function syncAll(...phones: Phone[]): Promise<void> {
  // For A and B, the order is A, B, A, B: A's first send can't bring B's changes yet, the second
  // can. `send` is repeated until it reports true, so a failed attempt doesn't end the test.
  for (const phone of [...phones, ...phones]) {
    await phone.setOffline(false);
    await expect.poll(() => phone.send()).toBe(true);
  }
}

// The result must not depend on whose changes arrive first.
for (const firstSender of ['phone', 'colleague'] as const) {
  const inOrder = (phone: Phone, colleague: Phone) =>
    firstSender === 'phone' ? [phone, colleague] : [colleague, phone];

  test(`one user corrects the start of a working time, another its finish, and the hours follow from both (${firstSender} sends first)`, async ({
    phone,
    colleague,
    office,
  }) => {
    const line = ({ page }: Phone) => page.locator('#timesheetList .row').filter({ hasText: 'Karim Bell' });
    const corrections = [
      [phone, 'JS', 'Start', '09:00'],
      [colleague, 'KB', 'Finish', '17:00'],
    ] as const;
    for (const [device, user, label, time] of corrections) {
      await device.open('timesheet.html?isJob=true', { job: JOB, user });
      // Offline from here on, the second device can't receive the first one's correction, so both
      // start from the same old line.
      await device.setOffline(true);
      await line(device).click();
      await device.tap('Edit');
      const field = device.page.getByRole('dialog').getByLabel(label, { exact: true });
      await field.fill(time);
      // Leaving the field lets handlers that wait for a change or a blur run before "Save" is
      // tapped.
      await field.blur();
      await device.tap('Save');
      // The app offers to change the times of the diary entry, too.
      await device.page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
    }
    await syncAll(...inOrder(phone, colleague));
    // The 8 hours need both corrections: 17:00 minus 09:00, with 0 between them. If one phone's
    // line had replaced the other's, one of the times would still be the old one.
    for (const device of [phone, colleague]) await expect(line(device)).toContainText(/09:00\s+0\s+17:00\s+8.00/);
    const lines = await office.readRows('Remcost');
    const hours = lines.filter(({ rcdesc, rpidnumber }) => rcdesc === 'Karim Bell' && rpidnumber === JOB);
    // `Number` makes "8" and "8.00" equal, and `toContainEqual` tolerates other lines of the same
    // person and job.
    expect(hours.map(({ rcstart, rcfinish, rcact }) => [rcstart, rcfinish, Number(rcact)])).toContainEqual([
      '09:00',
      '17:00',
      8,
    ]);
  });

  test(`two users each add a check and tick items in it, and both phones have both checks (${firstSender} sends first)`, async ({
    phone,
    colleague,
  }) => {
    // Item 2 is ticked in both checks. If the ticks of the two were mixed up, a check would count
    // the items 1 to 4, not its own 2 or 3.
    const newChecks = [
      [phone, 'JS', 'Into store', [1, 2]],
      [colleague, 'KB', 'Second van', [2, 3, 4]],
    ] as const;
    for (const [device, user, checkName, itemNumbers] of newChecks) {
      await device.open('home.html', { job: JOB, user });
      const checkOff = checkOffScreen(device);
      await checkOff.open(JOB);
      await device.setOffline(true);
      await device.tap('Add Check');
      const nameField = device.page.getByRole('dialog').getByLabel('Type', { exact: true });
      await nameField.fill(checkName);
      await nameField.blur();
      await device.tap('Save');
      for (const itemNumber of itemNumbers) await checkOff.tile(itemNumber).click();
      await checkOff.expectCount(checkName, itemNumbers.length, 35);
    }
    await syncAll(...inOrder(phone, colleague));
    for (const device of [phone, colleague]) {
      for (const [, , checkName, itemNumbers] of newChecks)
        await checkOffScreen(device).expectCount(checkName, itemNumbers.length, 35);
    }
  });
}

const SIDEBOARD = '50094';
const OTHER_ITEM = '50095';

/** Without any values, deletes the item. */
const changeItem = async ({ page }: Phone, riid: string, values?: Record<string, string>): Promise<void> =>
  (await appModulesOf(page)).evaluate(
    async ({ remcost }, [riid, values]) => {
      // This runs inside the page, so `riid` and `values` are passed as arguments. The row is
      // looked up first because saving and deleting need its `tableID`. The `!` checks nothing at
      // run time: if the item is missing, the call throws.
      const [item] = await remcost.get({ riid });
      await (values ? remcost.save({ ...values, tableID: item!.tableID }) : remcost.del(item!.tableID));
    },
    [riid, values] as const,
  );

test('a colleague can correct and delete an item even if their clock is slow, and an item deleted while it is being sent stays deleted', async ({
  phone,
  colleague,
  office,
}) => {
  const readItem = async (riid: string) => (await office.readRows('Reminvent')).find((row) => row.riid === riid);
  const wrongValues = { rcest: '7', rccomments: 'Is this a double?', rcmarkoff1: 'Y' };
  // Two of the corrections are empty strings, so a cleared field has to reach the office just as a
  // filled one does.
  const correctValues = { rcest: '1', rccomments: '', rcmarkoff1: '' };
  await phone.open('inventory.html', { job: JOB, user: 'JS' });
  // By this clock, the correction made 5 seconds after the wrong values looks almost 3 minutes
  // older than them. It must win all the same.
  await colleague.page.clock.setSystemTime(Date.now() - 3 * 60_000);
  await colleague.open('inventory.html', { job: JOB, user: 'KB' });
  for (const riid of [SIDEBOARD, OTHER_ITEM]) await changeItem(phone, riid, wrongValues);
  await syncAll(phone, colleague);
  // A person needs some seconds to notice a wrong value and to correct it.
  await colleague.page.waitForTimeout(5000);
  await changeItem(colleague, SIDEBOARD, correctValues);
  await changeItem(colleague, OTHER_ITEM);
  // Doubled by `syncAll`, this order is colleague, phone, phone, and the same again, so the phone
  // with the wrong values has several chances to bring them back.
  await syncAll(colleague, phone, phone);
  expect([await readItem(SIDEBOARD), await readItem(OTHER_ITEM)]).toEqual([
    expect.objectContaining(correctValues),
    undefined,
  ]);

  await changeItem(phone, SIDEBOARD, { rccondition: 'Dent' });
  await office.simulateFault({ slow: 60_000 });
  // The pending result comes wrapped in an object, as awaiting a bare promise would also wait for
  // the sending to end. The deletion has to happen before that.
  const { result } = await phone.startSending();
  await changeItem(phone, SIDEBOARD);
  await office.simulateFault({});
  await result;
  await syncAll(phone, colleague);
  // The condition "Dent" was on its way when the item was deleted, and its arrival must not
  // restore the row.
  expect(await readItem(SIDEBOARD)).toBeUndefined();
});

test('if two users add a line to the notes of a job at the same time, both lines are kept', async ({
  phone,
  colleague,
  office,
}) => {
  const notesField = ({ page }: Phone) => page.getByRole('dialog').getByLabel('Crew Notes', { exact: true });
  for (const [device, user] of [
    [phone, 'JS'],
    [colleague, 'KB'],
  ] as const) {
    await device.open('jobDetails.html', { job: JOB, user });
    await device.page.locator('.card', { hasText: 'Notes' }).getByRole('button', { name: 'Edit' }).click();
    // `fill` replaces the whole text, so the old notes are read and put in front. Both forms are
    // filled before either is saved, so neither text contains the other's line.
    await notesField(device).fill(`${await notesField(device).inputValue()}\n${user} has a key.`);
  }
  // The phone receives the colleague's line while its form is still open.
  await colleague.tap('Save');
  await syncAll(colleague);
  expect(await phone.send()).toBe(true);
  // The text saved here still lacks KB's line. Simply overwriting the notes would lose it.
  await phone.tap('Save');
  await syncAll(phone, colleague);
  const job = (await office.readRows('Removal')).find(({ rnumber }) => rnumber === JOB);
  // KB's line comes first because it reached the office first. The `$` demands that nothing
  // follows JS's line.
  expect(job?.rsmspecial).toMatch(/KB has a key\.\nJS has a key\.$/);
});
