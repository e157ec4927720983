/*
 * Ends the app abruptly and checks what a second start on the same device still has: a job note
 * and a chat message in one test, a half-typed text in the other. Both sign in with `remember`, so
 * the restarted app has to show today's work without a login. Each restart needs a new Phone,
 * because the page of the old one is gone with the kill.
 */
import { expect, Phone, test, waitForServiceWorker } from '../support/phone';

test('changes and messages without a network are kept when the app is killed, and arrive in the office once', async ({
  device,
  office,
}) => {
  const phone = new Phone(await device.start());
  await phone.startWork('JS', { remember: true });
  // The restart below has no network, so the app itself must come from the service worker. A kill
  // before the worker is ready would leave nothing to start.
  await waitForServiceWorker(phone.page);

  await phone.setOffline(true);
  await phone.saveJobNote('R10234', 'Piano on the second floor');
  await (await phone.appModules()).evaluate(({ chat }) =>
    chat.add({ type: 'Message', folder: 'sent', to: 'OFFICE', subject: 'Second van needed', message: 'The piano.' }),
  );
  await device.kill();

  const restartedPhone = new Phone(await device.start({ offline: true }));
  await restartedPhone.expectTodaysWork();
  const countInOffice = async () => ({
    notes: (await office.readRows('Removal')).filter((job) => job.rsmspecial === 'Piano on the second floor').length,
    messages: (await office.readRows('Chat')).filter(
      ({ chsubject, chfolder }) => chsubject === 'Second van needed' && chfolder === 'sent',
    ).length,
  });
  // Both counts must still be 0 here. Otherwise the 1 further down could come from the app before
  // the kill, and would not prove that the restarted one has sent anything.
  expect(await countInOffice()).toEqual({ notes: 0, messages: 0 });

  await restartedPhone.setOffline(false);
  const appModules = await restartedPhone.appModules();
  await appModules.evaluate(({ syncWorker }) => syncWorker('BackgroundSync', 'now'));
  await expect.poll(countInOffice).toEqual({ notes: 1, messages: 1 });
  // A second run has to find nothing left to send. If a row went out again, its count would be 2.
  await appModules.evaluate(({ syncWorker }) => syncWorker('BackgroundSync', 'now'));
  expect(await countInOffice()).toEqual({ notes: 1, messages: 1 });
});

test('if the app is killed while a message is being typed, the text is there when it is opened again', async ({
  device,
}) => {
  const messageField = ({ page }: Phone) => page.getByRole('textbox', { name: 'Message', exact: true });
  const openNewMessage = async (phone: Phone) => {
    await phone.open('messages.html');
    await phone.tap('New');
  };
  const phone = new Phone(await device.start());
  await phone.startWork('JS', { remember: true });
  await openNewMessage(phone);
  await messageField(phone).pressSequentially('The lift ');
  await phone.waitUntilStored('The lift');
  // Typing goes on only after the first part is stored, so the test also needs a later save to
  // replace an earlier one.
  await messageField(phone).pressSequentially('is broken');
  await phone.waitUntilStored('The lift is broken');
  await device.kill();

  const restartedPhone = new Phone(await device.start());
  await restartedPhone.expectTodaysWork();
  await openNewMessage(restartedPhone);
  await expect(messageField(restartedPhone)).toHaveValue('The lift is broken');
});
