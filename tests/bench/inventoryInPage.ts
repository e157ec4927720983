/*
 * Measures the inventory page in the running app: opening it, tapping catalogue entries, changing
 * a quantity and searching the catalogue. `measureInventory` fills three jobs with lines and then
 * runs the comparisons one after the other on the same data. Most timers rely on
 * `measureUntilShown`, which performs an action and waits for a state to change and be painted.
 * The steps build on each other, as taps add lines and the search replaces catalogue entries.
 */
import { effect } from '@preact/signals-core';
import { navigate } from '#core/navigation/navigate';
import { database } from '#database/database';
import type { Statement } from '#device/sql/sql';
import { placeQuestion } from '#forms/inventory/adding/catalogueTap';
import { catalogue } from '#forms/inventory/catalogue/catalogue';
import { itemActions } from '#forms/inventory/items/itemActions';
import { itemListColumns } from '#forms/inventory/state/line';
import { inventoryItems } from '#forms/inventory/state/lines';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { setSetting } from '#session/codes';
import { openBareSql } from './bareSql';
import { compare, median } from './compare';
import { waitForPaint } from './listInPage';

/** `measureInventory` adds 5,000, 150 and 50 lines to these jobs of the practice office. */
const [LARGE_JOB, USUAL_JOB, SMALL_JOB] = ['R10260', 'R10234', 'R10251'];

/** A statement that begins like this can select `n` from 0 to `count - 1` from the table `line`. */
const countTo = (count: number) =>
  `WITH RECURSIVE line (n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM line WHERE n + 1 < ${count})`;

const addLinesStatement = (job: string, count: number): Statement => ({
  sql: `${countTo(count)} INSERT INTO Remcost (rpidnumber, rctype, rcinvent, rcactuals, rcto, rcroom, inid, rcdesc, rcest, rccube, rccubetot, rckgstotal)
    SELECT ?, 'Furniture', 'Y', 'E', 'Residence', 'Room ' || (n % 12), 'C' || (n % 90), 'Piece ' || (n % 90), '1', '0.' || (n % 90), '0.' || (n % 90), n % 90 FROM line`,
  values: [job],
});

const runStatement = ({ sql, values }: Statement) => database.qp({ query: sql, values });
/**
 * The cast hides a missing element, so a wrong selector only shows when the result is used.
 */
const findElement = (selector: string) => document.querySelector(selector) as HTMLElement;

/** Returns how many milliseconds it takes until `act` has changed this state and the change is on screen. */
async function measureUntilShown(readState: () => unknown, act: () => unknown): Promise<number> {
  await inventoryItems.write(waitForPaint);
  const stateBefore = readState();
  let stopWatching = () => {};
  const stateChanged = new Promise<void>((resolve) => {
    // The effect runs at once, which subscribes it to the signals that `readState` reads, and
    // again whenever one of them changes. The comparison is by identity, so `act` has to lead to a
    // different value or a new object. If it doesn't, the promise stays pending and the
    // measurement never ends.
    stopWatching = effect(() => void (readState() !== stateBefore && resolve()));
  });
  const start = performance.now();
  // The action isn't awaited, because the time ends with the change of state and not with the
  // promise of the action.
  void act();
  await stateChanged;
  await waitForPaint();
  stopWatching();
  return performance.now() - start;
}

/**
 * Going to the home page and choosing the job are preparation and don't count. The time covers the
 * navigation to the inventory until `isLoaded` has changed and is painted.
 */
async function measureOpening(job: string): Promise<number> {
  await navigate.toPage('home.html');
  await setCurrentRemoval(job);
  return measureUntilShown(
    () => inventoryItems.list.isLoaded,
    () => navigate.toPage('inventory.html'),
  );
}

/**
 * The rounds run one after the other, and the median is the eighth of 15 sorted times. The round
 * number lets the caller vary its input.
 */
async function measureOften(measureOnce: (round: number) => Promise<number>): Promise<number> {
  const times = [];
  for (let round = 0; round < 15; round++) times.push(await measureOnce(round));
  return median(times);
}

/** With `hasLinePerItem`, each tap adds a line. Otherwise it raises the quantity of the same line. */
async function measureCatalogueTap(job: string, hasLinePerItem: 'Yes' | 'No'): Promise<number> {
  setSetting('IndividualEst', hasLinePerItem);
  await measureOpening(job);
  await catalogue.load();
  // Otherwise, the first tap would open the question about the room.
  placeQuestion.isAnswered = true;
  return measureOften(() => measureUntilShown(inventoryItems.all, () => findElement('#furnitureList .row').click()));
}

/** Measures from the tap on "OK" until the first line shows the new quantity. */
async function measureQuantityChange(job: string): Promise<number> {
  await measureOpening(job);
  // Keys are found by their visible label. Without a match the optional call does nothing, and a
  // missing "OK" would leave the measurement waiting.
  const findKey = (label: string) =>
    [...document.querySelectorAll<HTMLElement>('#calcModal button')].find((key) => key.textContent.trim() === label);
  return measureOften(async (round) => {
    // This call isn't awaited, as the keys still have to be tapped to complete the entry.
    void itemActions.quantity(inventoryItems.list.visibleRows[0]?.tableID ?? 0);
    await inventoryItems.write(waitForPaint);
    // Rounds 0 to 14 enter the quantities 2 to 16, so each one differs from the one before. Round
    // 8 taps "1" and then "0".
    for (const digit of String(round + 2)) findKey(digit)?.click();
    return measureUntilShown(inventoryItems.all, () => findKey('OK')?.click());
  });
}

/** Measures from a typed letter until the result is on screen. */
async function measureCatalogueSearch(entryCount: number): Promise<number> {
  const db = database.getDb('code');
  // The codes start at "C0" in every call, so the entries of the previous call have to go first.
  // It also keeps the count exact when 3,000 and 100 take turns.
  await database.qp({ query: "DELETE FROM Code WHERE ctype IN ('Furniture', 'Packing')", db });
  const query = `${countTo(entryCount)} INSERT INTO Code (rowid, ctype, ccode, cdesc, cmeters)
    SELECT 'C' || n, 'Furniture', 'C' || n, iif(n % 3, 'Wardrobe ', 'Sofa ') || n, '1.85' FROM line`;
  await database.qp({ query, db });
  await catalogue.load();
  const searchField = findElement('#addInventDiv input') as HTMLInputElement;
  return measureOften((round) =>
    measureUntilShown(
      () => catalogue.entries.searchText,
      () => {
        // The letter alternates, since the same text twice would not change the state that is
        // being watched.
        searchField.value = round % 2 ? 's' : 'w';
        // Setting `value` from a script fires no event, so the input event has to be sent by hand.
        searchField.dispatchEvent(new Event('input'));
      },
    ),
  );
}

/**
 * The fastest plain way to open the large inventory reads the same columns directly from SQLite, and shows copies of
 * the rows that fit on the screen.
 */
async function createBareOpening(): Promise<() => Promise<number>> {
  const query = "SELECT sql FROM sqlite_master WHERE tbl_name = 'Remcost' AND sql IS NOT NULL";
  const runBareSql = await openBareSql(await database.qp<{ sql: string }>({ query }));
  await runBareSql([[addLinesStatement(LARGE_JOB, 5000)]]);
  // SQLite packs all lines into one JSON text, so a single row comes back instead of 5,000.
  const sql = `SELECT json_group_array(json_array(${itemListColumns})) FROM Remcost WHERE rpidnumber = ? AND rcinvent = 'Y'`;
  return async () => {
    // The row to copy is taken from the list on screen, so the app has to have opened the
    // inventory before. `compare` ensures this by running `ours` ahead of `bare` in each round.
    const rowElement = findElement('#inventoryList .item');
    const container = document.createElement('div');
    await waitForPaint();
    const start = performance.now();
    await runBareSql([[{ sql, values: [LARGE_JOB] }]]);
    container.append(...Array.from({ length: 24 }, () => rowElement.cloneNode(true)));
    findElement('#inventoryList').prepend(container);
    await waitForPaint();
    const time = performance.now() - start;
    // Without this, the copies of earlier rounds would pile up in the list.
    container.remove();
    return time;
  };
}

export async function measureInventory() {
  await runStatement(addLinesStatement(LARGE_JOB, 5000));
  await runStatement(addLinesStatement(USUAL_JOB, 150));
  await runStatement(addLinesStatement(SMALL_JOB, 50));
  const largeOpening = await compare(31, { ours: () => measureOpening(LARGE_JOB), bare: await createBareOpening() });
  const usualOpening = await compare(31, {
    usual: () => measureOpening(USUAL_JOB),
    small: () => measureOpening(SMALL_JOB),
  });
  // Every call taps 15 times, so three rounds add 45 lines to each of the two jobs.
  const addingTap = await compare(3, {
    large: () => measureCatalogueTap(LARGE_JOB, 'Yes'),
    small: () => measureCatalogueTap(SMALL_JOB, 'Yes'),
  });
  const countingTap = await compare(3, {
    large: () => measureCatalogueTap(LARGE_JOB, 'No'),
    small: () => measureCatalogueTap(SMALL_JOB, 'No'),
  });
  const quantityChange = await compare(3, {
    large: () => measureQuantityChange(LARGE_JOB),
    small: () => measureQuantityChange(SMALL_JOB),
  });
  // The search comes last because it deletes the furniture and packing codes and puts its own in
  // their place, while the taps before it use the original catalogue.
  const catalogueSearch = await compare(3, {
    large: () => measureCatalogueSearch(3000),
    small: () => measureCatalogueSearch(100),
  });
  return { largeOpening, usualOpening, addingTap, countingTap, quantityChange, catalogueSearch };
}
