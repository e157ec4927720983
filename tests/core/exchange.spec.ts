/*
 * Makes changes on a phone, disturbs the sending in many ways, and then counts in the tables of
 * the office how often each change has arrived. Each change carries a text that serves as its
 * marker, so a lost change counts 0 and an item that was stored twice counts 2. A typical test
 * works offline, sets a fault, sends, removes the fault and sends again.
 */
import { expect, type Office, Phone, test } from '../support/phone';

const JOB = 'R10234';

const countInOffice = async (office: Office, text: string) => ({
  notes: (await office.readRows('Removal')).filter(({ rsmspecial }) => rsmspecial === text).length,
  items: (await office.readRows('Reminvent')).filter(({ rcdesc }) => rcdesc === text).length,
});
const ONCE = { notes: 1, items: 1 };

/**
 * Everything older must be sent first, so that just this note and this item are pending
 * afterwards. Both carry the same text, by which countInOffice finds them.
 */
async function workOffline(phone: Phone, text: string): Promise<void> {
  await phone.expectAllSent();
  await phone.setOffline(true);
  await phone.saveJobNote(JOB, text);
  await phone.addItem(JOB, text);
  await phone.setOffline(false);
}

const faults = {
  'The answer is lost': { lose: true },
  'The answer is cut off': { cut: true },
  "A hotel's login page answers": { page: true },
  'The office says "error"': { error: 'error: the database is closed' },
  'The office answers with status 500': { status: 500 },
  'Nobody is there': { down: true },
};

test('changes that were made offline arrive in the office exactly once, whatever goes wrong with a request', async ({
  phone,
  office,
}) => {
  await phone.startWork();
  for (const [faultName, fault] of Object.entries(faults)) {
    await test.step(faultName, async () => {
      // The name of the fault is also the text of the changes, so the count at the end of the step
      // can't include those of other steps.
      await workOffline(phone, faultName);
      // Several requests must fail, because the browser repeats a request by itself when the connection breaks.
      await office.simulateFault({ ...fault, times: 9 });
      expect(await phone.send()).toBe(false);
      await expect(phone.pendingSyncButton).toBeVisible();

      // An empty fault restores normal replies, even if the nine failures aren't used up.
      await office.simulateFault({});
      expect(await phone.send()).toBe(true);
      await phone.expectAllSent();
      expect(await countInOffice(office, faultName)).toEqual(ONCE);
    });
  }
  await test.step('The user cancels a slow request', async () => {
    await workOffline(phone, 'Cancelled');
    await office.simulateFault({ slow: 60_000, about: 'Cancelled' });
    // The promise comes inside an object, because await would otherwise unwrap it and wait for the
    // end of the sending. This way the test can act while the request is under way.
    const { result } = await phone.startSending();
    await (await phone.appModules()).evaluate(({ sync }) => sync.syncCancel());
    expect(await result).toBe(false);
    // The cancelled request may have reached the office or not. In both cases, sending again must
    // succeed and leave one copy.
    expect(await phone.send()).toBe(true);
    expect(await countInOffice(office, 'Cancelled')).toEqual(ONCE);
  });
});

test('a phone that has slept sends its pending changes as soon as somebody uses it again', async ({
  phone,
  page,
  office,
}) => {
  // The clock must be replaced before the app starts its timers. Setting the system time later
  // then changes the date without firing them, so the event alone has to trigger the sending.
  await page.clock.install();
  await phone.startWork('JS', { remember: true });
  await phone.expectAllSent();
  await phone.addItem(JOB, 'Harp');
  await expect(phone.pendingSyncButton).toBeVisible();
  // An hour has passed, but the timers of the app have stopped while the phone was asleep.
  await page.clock.setSystemTime(Date.now() + 3_600_000);
  await page.evaluate(() => void document.dispatchEvent(new Event('visibilitychange')));
  await phone.expectAllSent();
  // There are no notes, because this test adds just an item.
  expect(await countInOffice(office, 'Harp')).toEqual({ notes: 0, items: 1 });
});

test('if the app is killed before the reply of the server arrives, it sends nothing twice', async ({
  device,
  office,
}) => {
  const phone = new Phone(await device.start());
  // The user must be remembered, because the restarted app has to show today's work without a new
  // sign-in.
  await phone.startWork('JS', { remember: true });
  await workOffline(phone, 'Harp');
  await office.simulateFault({ slow: 60_000, about: 'Harp' });
  await phone.startSending();
  // The office stores the changes long before its delayed reply, so the kill comes between the
  // two. The phone still regards them as unsent, and the count after the restart shows whether the
  // office has taken them a second time.
  await expect.poll(() => countInOffice(office, 'Harp')).toEqual(ONCE);
  await device.kill();

  const restartedPhone = new Phone(await device.start());
  await restartedPhone.expectTodaysWork();
  await restartedPhone.expectAllSent();
  expect(await countInOffice(office, 'Harp')).toEqual(ONCE);
});

test('if a user signs out during a slow request, their changes arrive once, and the next user has none of them', async ({
  phone,
  office,
}) => {
  await phone.startWork('JS');
  await workOffline(phone, 'Harp');
  await office.simulateFault({ slow: 60_000, about: 'Harp' });
  const { result } = await phone.startSending();
  await phone.signOut();
  expect(await result).toBe(false);
  await phone.signIn('KB');
  const appModules = await phone.appModules();
  // The next user must be signed in before the office becomes fast again, so that the rest of the
  // exchange happens while somebody else uses the phone.
  await expect.poll(() => appModules.evaluate(({ current }) => current.user.ccode)).toBe('KB');
  await office.simulateFault({});
  await phone.expectTodaysWork();
  await expect.poll(() => countInOffice(office, 'Harp')).toEqual(ONCE);
  await phone.expectAllSent();
  await phone.signOut();

  // Changes that were still kept for the first user would be sent now, so the count is checked
  // once more after this sign-in.
  await phone.signIn('JS');
  await phone.expectTodaysWork();
  await phone.expectAllSent();
  expect(await countInOffice(office, 'Harp')).toEqual(ONCE);
});

test('a job that was added on the phone gets its number from the office, and keeps its items, even new ones', async ({
  phone,
  office,
}) => {
  await phone.startWork();
  await phone.expectAllSent();
  // The number 999999 is replaced by the office, so the job is found by its rlast later on.
  const newJob = { rnumber: '999999', rnum: '999999', rlast: 'Moreau' };
  await (await phone.appModules()).evaluate(({ removal }, job) => removal.save(job), newJob);
  await phone.addItem(newJob.rnumber, 'Before');
  await office.simulateFault({ slow: 60_000 });
  const { result } = await phone.startSending();
  // This item is added under the old number while the job is being sent. It must get the new
  // number too, although it may miss the current request, which is why the phone sends twice.
  await phone.addItem(newJob.rnumber, 'During');
  await office.simulateFault({});
  expect(await result).toBe(true);
  expect(await phone.send()).toBe(true);

  const [job, ...duplicates] = (await office.readRows('Removal')).filter(({ rlast }) => rlast === newJob.rlast);
  expect(duplicates).toEqual([]);
  const items = (await office.readRows('Reminvent')).filter(({ rcdesc = '' }) => ['Before', 'During'].includes(rcdesc));
  // Comparing with two copies of the number also fails if an item is missing or has arrived twice.
  expect(items.map(({ rpidnumber }) => rpidnumber)).toEqual([job?.rnumber, job?.rnumber]);
});

test('the user is told which changes are lost because the office has deleted their job', async ({ phone, office }) => {
  await phone.startWork();
  await phone.expectAllSent();
  await phone.setOffline(true);
  await phone.addItem(JOB, 'Harp');
  // The job is deleted while the phone is offline, so the phone can learn of it only when it
  // connects again.
  await office.editRow('Removal', { rnumber: JOB, deleted: 'Y' });
  await phone.setOffline(false);
  await phone.send();
  await expect(phone.page.getByText('Harp')).toBeVisible();
});
