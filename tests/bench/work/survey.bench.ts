/*
 * Starts work at a fixed window size, lets the bench module take all its inventory measurements in
 * one call inside the app, and reports each resulting pair with its own factor. That is 1.5 for
 * opening 190 lines against 50, and 2 for the others.
 */
import { test } from '../onDisk';
import { reportRatio } from '../report';

test('the inventory page is fast with 5,000 lines: opening, adding items, changing quantities and searching', async ({
  phone,
}) => {
  await phone.page.setViewportSize({ width: 1024, height: 768 });
  await phone.startWork();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(({ bench }) => bench.measureInventory());
  reportRatio('5,000 lines opened, and bare statement and rows', times.largeOpening, 2);
  reportRatio('190 lines opened, and 50', times.usualOpening, 1.5);
  reportRatio('A tap adds a line to 5,000, and to 50', times.addingTap, 2);
  reportRatio('A tap raises a quantity among 5,000, and 50', times.countingTap, 2);
  reportRatio('A quantity by keypad among 5,000, and 50', times.quantityChange, 2);
  reportRatio('A letter in a catalogue of 3,000, and of 100', times.catalogueSearch, 2);
});
