/*
 * Points the app to a made-up telemetry service, answers the requests itself, and compares
 * everything that was sent with a fixed list. The routes must be in place before the work starts,
 * because the app reads the connection from its configuration.
 */
import { expect, test } from '../support/phone';

test('the telemetry service gets only the page views and events that the app reports itself', async ({
  phone,
  page,
}) => {
  const receivedData: string[] = [];
  await page.context().route('**/config.json', async (route) => {
    const config = await (await route.fetch()).json();
    const telemetryConnection = `InstrumentationKey=${crypto.randomUUID()};IngestionEndpoint=https://usage.example/`;
    await route.fulfill({ json: { ...config, telemetryConnection } });
  });
  // Catches every https address, not just the expected one, so a request to any other such service
  // would also show up in the list.
  await page.context().route(/^https/, async (route) => {
    receivedData.push(
      route.request().url(),
      ...(route.request().postData() ?? '').match(/"baseType":"\w+"|"name":"Tavu[^"]*"/g)!,
    );
    await route.fulfill({ json: { itemsReceived: 1, itemsAccepted: 1, errors: [] } });
  });
  await phone.startWork();
  await (await phone.appModules()).evaluate(({ setSetting }) => setSetting('AppInsights', 'Yes'));
  await phone.open('sync.html');
  await phone.tap('Receive');
  await expect.poll(() => receivedData).toContain('"name":"Tavu-HTTP-Request"');
  // Repeated entries are removed and the rest is sorted, so number and order of the requests don't
  // matter. One more kind of data, such as an exception report, would make the lists differ.
  expect([...new Set(receivedData)].sort()).toEqual([
    '"baseType":"EventData"',
    '"baseType":"PageviewData"',
    '"name":"Tavu"',
    '"name":"Tavu-HTTP-Request"',
    'https://usage.example/v2/track',
  ]);
});
