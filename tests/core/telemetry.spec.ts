import { expect, test } from '../support/phone';

test('the usage service hears what the app reports, and nothing of its requests', async ({ phone, page }) => {
  const heard: string[] = [];
  await page.context().route('**/config.json', async (route) => {
    const installed = await (await route.fetch()).json();
    const telemetryConnection = `InstrumentationKey=${crypto.randomUUID()};IngestionEndpoint=https://usage.example/`;
    await route.fulfill({ json: { ...installed, telemetryConnection } });
  });
  await page.context().route(/^https/, async (route) => {
    heard.push(
      route.request().url(),
      ...(route.request().postData() ?? '').match(/"baseType":"\w+"|"name":"Tavu[^"]*"/g)!,
    );
    await route.fulfill({ json: { itemsReceived: 1, itemsAccepted: 1, errors: [] } });
  });
  await phone.startWork();
  await (await phone.appModules()).evaluate(({ setSetting }) => setSetting('AppInsights', 'Yes'));
  await phone.open('sync.html');
  await phone.tap('Receive');
  await expect.poll(() => heard).toContain('"name":"Tavu-HTTP-Request"');
  expect([...new Set(heard)].sort()).toEqual([
    '"baseType":"EventData"',
    '"baseType":"PageviewData"',
    '"name":"Tavu"',
    '"name":"Tavu-HTTP-Request"',
    'https://usage.example/v2/track',
  ]);
});
