import { expect, type Office, Phone, test } from '../support/phone';

const JOB = 'R10234';

/** What stands in the office of a piece of work. */
const arrived = async (office: Office, work: string) => ({
  notes: (await office.readRows('Removal')).filter(({ rsmspecial }) => rsmspecial === work).length,
  items: (await office.readRows('Reminvent')).filter(({ rcdesc }) => rcdesc === work).length,
});
const ONCE = { notes: 1, items: 1 };

async function workOffline(phone: Phone, work: string): Promise<void> {
  await phone.expectAllSent();
  await phone.setOffline(true);
  await phone.saveJobNote(JOB, work);
  await phone.addItem(JOB, work);
  await phone.setOffline(false);
}

const mishaps = {
  'The answer is lost': { lose: true },
  'The answer is cut off': { cut: true },
  "A hotel's login page answers": { page: true },
  'The office says "error"': { error: 'error: the database is closed' },
  'The office answers with status 500': { status: 500 },
  'Nobody is there': { down: true },
};

test('whatever goes wrong on the way, work done offline reaches the office once', async ({ phone, office }) => {
  await phone.startWork();
  for (const [mishap, how] of Object.entries(mishaps)) {
    await test.step(mishap, async () => {
      await workOffline(phone, mishap);
      // The browser sends a message again by itself when the connection breaks.
      await office.simulateFault({ ...how, times: 9 });
      expect(await phone.send()).toBe(false);
      await expect(phone.pendingSyncButton).toBeVisible();

      await office.simulateFault({});
      expect(await phone.send()).toBe(true);
      await phone.expectAllSent();
      expect(await arrived(office, mishap)).toEqual(ONCE);
    });
  }
  await test.step('The user cancels a slow request', async () => {
    await workOffline(phone, 'Cancelled');
    await office.simulateFault({ slow: 60_000, about: 'Cancelled' });
    const { result } = await phone.startSending();
    await (await phone.appModules()).evaluate(({ sync }) => sync.syncCancel());
    expect(await result).toBe(false);
    expect(await phone.send()).toBe(true);
    expect(await arrived(office, 'Cancelled')).toEqual(ONCE);
  });
});

test('what was entered leaves a phone that was asleep as soon as it is taken up again', async ({
  phone,
  page,
  office,
}) => {
  await page.clock.install();
  await phone.startWork('JS', { remember: true });
  await phone.expectAllSent();
  await phone.addItem(JOB, 'Harp');
  await expect(phone.pendingSyncButton).toBeVisible();
  // Its timers have stood still.
  await page.clock.setSystemTime(Date.now() + 3_600_000);
  await page.evaluate(() => void document.dispatchEvent(new Event('visibilitychange')));
  await phone.expectAllSent();
  expect(await arrived(office, 'Harp')).toEqual({ notes: 0, items: 1 });
});

test('an app killed between sending and hearing sends nothing twice', async ({ device, office }) => {
  const phone = new Phone(await device.start());
  await phone.startWork('JS', { remember: true });
  await workOffline(phone, 'Harp');
  await office.simulateFault({ slow: 60_000, about: 'Harp' });
  await phone.startSending();
  await expect.poll(() => arrived(office, 'Harp')).toEqual(ONCE);
  await device.kill();

  const reopened = new Phone(await device.start());
  await reopened.expectTodaysWork();
  await reopened.expectAllSent();
  expect(await arrived(office, 'Harp')).toEqual(ONCE);
});

test('who signs out during a slow request leaves nothing to the next user, and finds his own', async ({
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
  await expect.poll(() => appModules.evaluate(({ current }) => current.user.ccode)).toBe('KB');
  await office.simulateFault({});
  await phone.expectTodaysWork();
  await expect.poll(() => arrived(office, 'Harp')).toEqual(ONCE);
  await phone.expectAllSent();
  await phone.signOut();

  await phone.signIn('JS');
  await phone.expectTodaysWork();
  await phone.expectAllSent();
  expect(await arrived(office, 'Harp')).toEqual(ONCE);
});

test('a job made on the phone gets its number from the office, and keeps what belongs to it', async ({
  phone,
  office,
}) => {
  await phone.startWork();
  await phone.expectAllSent();
  const made = { rnumber: '999999', rnum: '999999', rlast: 'Moreau' };
  await (await phone.appModules()).evaluate(({ removal }, job) => removal.save(job), made);
  await phone.addItem(made.rnumber, 'Before');
  await office.simulateFault({ slow: 60_000 });
  const { result } = await phone.startSending();
  await phone.addItem(made.rnumber, 'During');
  await office.simulateFault({});
  expect(await result).toBe(true);
  expect(await phone.send()).toBe(true);

  const [job, ...others] = (await office.readRows('Removal')).filter(({ rlast }) => rlast === made.rlast);
  expect(others).toEqual([]);
  const items = (await office.readRows('Reminvent')).filter(({ rcdesc = '' }) => ['Before', 'During'].includes(rcdesc));
  expect(items.map(({ rpidnumber }) => rpidnumber)).toEqual([job?.rnumber, job?.rnumber]);
});

test('what was entered in a job that the office has deleted is told', async ({ phone, office }) => {
  await phone.startWork();
  await phone.expectAllSent();
  await phone.setOffline(true);
  await phone.addItem(JOB, 'Harp');
  await office.editRow('Removal', { rnumber: JOB, deleted: 'Y' });
  await phone.setOffline(false);
  await phone.send();
  await expect(phone.page.getByText('Harp')).toBeVisible();
});
