/*
 * Changes a job and writes a message while offline, kills the app and starts it again, still
 * offline. After the network is back, the office has to get both changes, and a second sync must
 * not deliver them again.
 */
import { expect, modules, noteOnJob, signIn, test, todaysWork } from './phone';

test('work done without a network survives a killed app and reaches the office once', async ({ device, office }) => {
  const page = await device.start();
  // The restarted app has to reach the home page without another sign-in.
  await page.getByLabel('Remember details').check();
  await signIn(page);
  await expect(todaysWork(page)).toBeVisible({ timeout: 30_000 });
  // Without a service worker in control, the page couldn't load during the offline start below.
  await page.waitForFunction(() => navigator.serviceWorker.controller);

  await page.context().setOffline(true);
  await noteOnJob(page, 'R10234', 'Piano on the second floor');
  await page.evaluate(
    (tavu) =>
      tavu.chat.add({
        type: 'Message',
        folder: 'sent',
        to: 'OFFICE',
        subject: 'Second van needed',
        message: 'The piano.',
      }),
    await modules(page),
  );
  await device.kill();

  const reopened = await device.start({ offline: true });
  await expect(todaysWork(reopened)).toBeVisible({ timeout: 30_000 });

  const arrived = async () => ({
    notes: (await office.rows('Removal')).filter((job) => job.rsmspecial === 'Piano on the second floor').length,
    messages: (await office.rows('Chat')).filter(
      ({ chsubject, chfolder }) => chsubject === 'Second van needed' && chfolder === 'sent',
    ).length,
  });
  // Proves that nothing had slipped out before, so what arrives later comes from the restarted
  // app.
  expect(await arrived()).toEqual({ notes: 0, messages: 0 });
  await reopened.context().setOffline(false);
  await reopened.evaluate((tavu) => tavu.global.syncWorker('BackgroundSync', 'now'), await modules(reopened));
  // These are numbers of matching rows, so a message delivered twice would count as 2.
  await expect.poll(arrived, { timeout: 30_000 }).toEqual({ notes: 1, messages: 1 });
  await reopened.evaluate((tavu) => tavu.global.syncWorker('BackgroundSync', 'now'), await modules(reopened));
  expect(await arrived()).toEqual({ notes: 1, messages: 1 });
});
