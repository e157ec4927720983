/*
 * Stores items and a setting on a simulated iPhone after the app was put aside, and reads them
 * back after a reload. The reload empties the page's memory, so what is found must have come from
 * storage.
 */
import { actAsIphone, putAside } from '../support/iphone';
import { expect, test } from '../support/phone';

test('work goes on after the phone has closed the files of an app that was put aside', async ({
  context,
  phone,
  page,
}) => {
  await actAsIphone(context);
  await phone.startWork('JS', { remember: true });
  await phone.stopTimers();
  const tavu = await phone.tavu();
  await phone.addItem('R10234', 'Harp');
  await putAside(page);
  // Several at once, and the user's own settings with them.
  await Promise.all(['Lute', 'Drum', 'Bell'].map((name) => phone.addItem('R10234', name)));
  await tavu.evaluate(({ storage }) => storage.set('aside', 'kept'));
  await page.reload();
  await phone.seeTodaysWork();
  // The reload also ends the earlier handle, which is why a new one is fetched here.
  const found = await (await phone.tavu()).evaluate(async ({ database, storage }) => ({
    items: await database.qp({ query: "SELECT rcdesc FROM Remcost WHERE rcdesc IN ('Harp', 'Lute', 'Drum', 'Bell')" }),
    text: storage.get('aside'),
  }));
  expect(found).toEqual({ items: ['Harp', 'Lute', 'Drum', 'Bell'].map((rcdesc) => ({ rcdesc })), text: 'kept' });
});
