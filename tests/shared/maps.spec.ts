import { mockMaps } from '../support/mockMaps';
import { expect, type Phone, test } from '../support/phone';

/** Each position has a name. `elocation` is an address, and `egeolocation` has latitude and longitude. */
async function openStatusPage(phone: Phone, positions: Record<string, Record<string, string>>): Promise<void> {
  await phone.startWork();
  const rows = Object.entries(positions).map(([name, position]) => ({
    ebrief: name,
    erep: 'JS',
    edateiso: '2020-01-01',
    ...position,
  }));
  await (await phone.appModules()).evaluate(
    ({ database }, events) => database.save('Event', events, { bypass: true }),
    rows,
  );
  await phone.open('status.html');
}

const setOwnPosition = async (phone: Phone) =>
  (await phone.appModules()).evaluate(({ bb }) => bb.set('mapGeoCoords', { lat: 51.4, lng: -0.2 }));

test('a status update belongs to the current job, can be filtered by its importance, and arrives in the office', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('status.html', { job: 'R10234' });
  const rows = page.locator('#statusList .row').filter({ hasText: /Arrived|User Logged In/ });
  await phone.tap('Add');
  await page.getByRole('dialog').getByText('Arrived at the address').click();
  await expect(rows.first()).toContainText(/Arrived\s*JS - .* - R10234/);
  await phone.tap('Sort');
  await expect(rows.last()).toContainText('Arrived');

  await phone.tap('All');
  await phone.tap('High');
  await expect(rows.filter({ hasText: 'User Logged In' })).toHaveCount(1);
  await expect(rows.filter({ hasText: 'Arrived' })).toHaveCount(0);

  await phone.open('status.html?isJob=true');
  await expect(rows).toHaveText([/Arrived/]);
  await phone.tap('All');
  await phone.tap('Low');
  await expect(page.getByText('No events match the current search criteria')).toBeVisible();

  await phone.send();
  await expect
    .poll(async () => (await office.readRows('Event')).filter(({ ebrief }) => ebrief === 'Arrived'))
    .toMatchObject([{ enumber: 'R10234', etype: 'Removals', erep: 'JS', elevel: '2' }]);
});

test.describe('with a key for the map provider', () => {
  // Playwright can replace the provider only for requests that don't go through a service worker.
  test.use({ serviceWorkers: 'block' });

  test('a position is shown on the map, in pictures of its street and with a route, and an unknown address is reported', async ({
    phone,
    page,
  }) => {
    await mockMaps(page);
    await openStatusPage(phone, {
      '<i>Yard</i>': { elocation: 'Flat #2 & 3, Springfield' },
      Abroad: { egeolocation: '40.5,-3.7' },
      Lost: { elocation: 'Nowhere' },
      Off: { egeolocation: '-1,-1' },
    });
    await expect(phone.button('Map: Lost')).toBeVisible();
    await expect(phone.button('Map: Off')).toHaveCount(0);

    await phone.tap('Map: <i>Yard</i>');
    await expect(page.getByText('View 51.499,-0.101 51.501,-0.099')).toBeVisible();
    await phone.tap('Pin <i>Yard</i>');
    await expect(page.locator('.mapTip b')).toHaveText('<i>Yard</i>');
    const link = page.getByRole('link', { name: 'Open in Maps' });
    await expect(link).toHaveAttribute('href', 'geo:0,0?q=Flat+%232+%26+3,+Springfield');
    await phone.tap('Street View');
    await expect(page.getByText('The street')).toBeVisible();
    await expect(page.getByText('Map data of the provider')).toBeVisible();
    await phone.tap('Back to Map');
    await expect(page.getByText('The street')).toBeHidden();
    await phone.tap('Pin <i>Yard</i>');
    await phone.tap('Route to Here');
    await expect(page.getByText('on the same continent')).toBeVisible();
    await phone.tap('OK');

    await setOwnPosition(phone);
    await phone.tap('Get Directions');
    await expect(page.getByRole('dialog')).toContainText('Turn left');

    await phone.open('status.html');
    await phone.tap('Map: Abroad');
    await phone.tap('Pin Abroad');
    await expect(page.locator('#map')).not.toContainText(/Yard|The route/);
    await expect(page.locator('.mapTip')).toContainText('Latitude: 40.5');

    await phone.open('status.html');
    await phone.tap('Map: Lost');
    await phone.tap('OK');
    await phone.expectPage('Status');
  });
});

test('if the office has no maps, the map button says so', async ({ phone, page }) => {
  await openStatusPage(phone, { Yard: { elocation: '1 Depot Way, Hallbrook' } });
  await phone.tap('Map: Yard');
  await expect(page.getByText("Google Maps isn't loaded.")).toBeVisible();
  await phone.tap('OK');
  await phone.expectPage('Status');
});
