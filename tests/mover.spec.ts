/*
 * Takes one job through the inventory, the bill of lading and a report, and checks on the way that
 * times, words and units are the American ones. The phone stays on the same job throughout. At the
 * end it sends its changes, and the stored row of an added item is read from the office, to
 * compare the units there as well.
 */
import { openFromJobMenu } from './move/common';
import { inventoryScreen } from './move/inventory';
import { questionsScreen } from './move/questions';
import { expect, test } from './support/phone';

test('an American company works with its own rooms, words and units, and has its bill of lading signed', async ({
  phone,
  page,
  office,
}) => {
  // Comes before the phone starts work, so that it loads this company's data.
  await office.reset('mover');
  await phone.startWork('KB');
  await expect(page.getByText('8:00 AM').first()).toBeVisible();

  await phone.open('jobDetails.html', { job: 'R10234' });
  await expect(page.getByRole('heading', { name: 'Origin' })).toBeVisible();
  // The pages from here on are opened without a job number and go on with the job above.
  await phone.open('inventory.html');
  await expect(page.getByRole('button', { name: 'Origin Delivery' })).toBeVisible();
  const inventory = inventoryScreen(phone);
  await inventory.switchToActual();
  await inventory.add('Kitchen', ['Dishwasher', 'Washing machine']);
  // The same 37 and 2180 have to come back in the total of the report below.
  await expect(page.getByText(/^All: 37 \(2180.00\)$/)).toBeVisible();
  await phone.tap('Add');
  await phone.tap('All');
  await phone.tap('Room');
  // This check comes first because a list that is still empty would pass the next one.
  await expect(page.locator('#furnitureList')).toContainText('Fridge freezer');
  await expect(page.locator('#furnitureList')).not.toContainText('Double bed');

  const questions = questionsScreen(phone);
  await openFromJobMenu(phone, 'Bill of lading');
  await questions.answer('Which protection do you choose?', 'Full value');
  await questions.pick('Miles to the destination', '9', 'OK');
  await questions.signAsCustomer();
  await questions.finish();
  await questions.leaveCustomerPages('crate');

  await phone.open('reports.html?isJob=true&report=InventoryListingActual');
  await expect(page.getByRole('row', { name: /^Total 37 .* 2180$/ })).toBeVisible();
  // The row below is read from the office, so the phone has to send first.
  expect(await phone.send()).toBe(true);
  // The packed item ("A") has its weight in pounds and its volume in cubic feet.
  const dishwasher = (await office.readRows('Reminvent')).find(
    ({ rcdesc, rcactuals }) => rcdesc === 'Dishwasher' && rcactuals === 'A',
  );
  expect(dishwasher).toMatchObject({ rcorigin: 'Origin', rclbs: '99', rccube: '16' });
});
