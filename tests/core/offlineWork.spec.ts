import { expect, Phone, test, waitForServiceWorker } from '../support/phone';

test('work done without a network survives a killed app and reaches the office once', async ({ device, office }) => {
  const phone = new Phone(await device.start());
  await phone.startWork('JS', { remember: true });
  await waitForServiceWorker(phone.page);

  await phone.setOffline(true);
  await phone.saveJobNote('R10234', 'Piano on the second floor');
  await (await phone.appModules()).evaluate(({ chat }) =>
    chat.add({ type: 'Message', folder: 'sent', to: 'OFFICE', subject: 'Second van needed', message: 'The piano.' }),
  );
  await device.kill();

  const reopened = new Phone(await device.start({ offline: true }));
  await reopened.expectTodaysWork();
  const arrived = async () => ({
    notes: (await office.readRows('Removal')).filter((job) => job.rsmspecial === 'Piano on the second floor').length,
    messages: (await office.readRows('Chat')).filter(
      ({ chsubject, chfolder }) => chsubject === 'Second van needed' && chfolder === 'sent',
    ).length,
  });
  expect(await arrived()).toEqual({ notes: 0, messages: 0 });

  await reopened.setOffline(false);
  const appModules = await reopened.appModules();
  await appModules.evaluate(({ syncWorker }) => syncWorker('BackgroundSync', 'now'));
  await expect.poll(arrived).toEqual({ notes: 1, messages: 1 });
  await appModules.evaluate(({ syncWorker }) => syncWorker('BackgroundSync', 'now'));
  expect(await arrived()).toEqual({ notes: 1, messages: 1 });
});

test('what somebody was still typing is there after the app was killed', async ({ device }) => {
  const message = ({ page }: Phone) => page.getByRole('textbox', { name: 'Message', exact: true });
  const write = async (phone: Phone) => {
    await phone.open('messages.html');
    await phone.tap('New');
  };
  const phone = new Phone(await device.start());
  await phone.startWork('JS', { remember: true });
  await write(phone);
  await message(phone).pressSequentially('The lift ');
  await phone.waitUntilStored('The lift');
  await message(phone).pressSequentially('is broken');
  await phone.waitUntilStored('The lift is broken');
  await device.kill();

  const reopened = new Phone(await device.start());
  await reopened.expectTodaysWork();
  await write(reopened);
  await expect(message(reopened)).toHaveValue('The lift is broken');
});
