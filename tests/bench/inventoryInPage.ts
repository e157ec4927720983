import { effect } from '@preact/signals-core';
import { navigate } from '#core/navigation/navigate';
import { database } from '#database/database';
import type { Statement } from '#device/sql/sql';
import { placeQuestion } from '#forms/inventory/adding/catalogueTap';
import { catalogue } from '#forms/inventory/catalogue/catalogue';
import { itemActions } from '#forms/inventory/items/itemActions';
import { lineColumns } from '#forms/inventory/state/line';
import { lines } from '#forms/inventory/state/lines';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { setSetting } from '#session/codes';
import { openBareSql } from './bareSql';
import { compare, median } from './compare';
import { waitForPaint } from './listInPage';

const [LARGE, USUAL, SMALL] = ['R10260', 'R10234', 'R10251'];

const counted = (count: number) =>
  `WITH RECURSIVE line (n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM line WHERE n + 1 < ${count})`;

const fillLines = (job: string, count: number): Statement => ({
  sql: `${counted(count)} INSERT INTO Remcost (rpidnumber, rctype, rcinvent, rcactuals, rcto, rcroom, inid, rcdesc, rcest, rccube, rccubetot, rckgstotal)
    SELECT ?, 'Furniture', 'Y', 'E', 'Residence', 'Room ' || (n % 12), 'C' || (n % 90), 'Piece ' || (n % 90), '1', '0.' || (n % 90), '0.' || (n % 90), n % 90 FROM line`,
  values: [job],
});

const run = ({ sql, values }: Statement) => database.qp({ query: sql, values });
const find = (selector: string) => document.querySelector(selector) as HTMLElement;

/** Until what the work has changed in this state is on screen. */
async function untilShown(state: () => unknown, work: () => unknown): Promise<number> {
  await lines.write(waitForPaint);
  const before = state();
  let stop = () => {};
  const changed = new Promise<void>((done) => {
    stop = effect(() => void (state() !== before && done()));
  });
  const start = performance.now();
  void work();
  await changed;
  await waitForPaint();
  stop();
  return performance.now() - start;
}

async function open(job: string): Promise<number> {
  await navigate.toPage('home.html');
  await setCurrentRemoval(job);
  return untilShown(
    () => lines.list.isLoaded,
    () => navigate.toPage('inventory.html'),
  );
}

async function several(once: (round: number) => Promise<number>): Promise<number> {
  const times = [];
  for (let round = 0; round < 15; round++) times.push(await once(round));
  return median(times);
}

async function taps(job: string, linePerPiece: string): Promise<number> {
  setSetting('IndividualEst', linePerPiece);
  await open(job);
  await catalogue.load();
  placeQuestion.isAnswered = true;
  return several(() => untilShown(lines.all, () => find('#furnitureList .row').click()));
}

/** From the keypad's OK, for the line at the top of the list. */
async function quantities(job: string): Promise<number> {
  await open(job);
  const key = (text: string) =>
    [...document.querySelectorAll<HTMLElement>('#calcModal button')].find((one) => one.textContent.trim() === text);
  return several(async (round) => {
    void itemActions.quantity(lines.list.visibleRows[0]?.tableID ?? 0);
    await lines.write(waitForPaint);
    for (const digit of String(round + 2)) key(digit)?.click();
    return untilShown(lines.all, () => key('OK')?.click());
  });
}

async function letters(entries: number): Promise<number> {
  const db = database.getDb('code');
  await database.qp({ query: "DELETE FROM Code WHERE ctype IN ('Furniture', 'Packing')", db });
  const query = `${counted(entries)} INSERT INTO Code (rowid, ctype, ccode, cdesc, cmeters)
    SELECT 'C' || n, 'Furniture', 'C' || n, iif(n % 3, 'Wardrobe ', 'Sofa ') || n, '1.85' FROM line`;
  await database.qp({ query, db });
  await catalogue.load();
  const box = find('#addInventDiv input') as HTMLInputElement;
  return several((round) =>
    untilShown(
      () => catalogue.entries.searchText,
      () => {
        box.value = round % 2 ? 's' : 'w';
        box.dispatchEvent(new Event('input'));
      },
    ),
  );
}

/** The same columns straight from SQLite, and copies of the rows that a screen can show. */
async function bareOpening(): Promise<() => Promise<number>> {
  const query = "SELECT sql FROM sqlite_master WHERE tbl_name = 'Remcost' AND sql IS NOT NULL";
  const bare = await openBareSql(await database.qp<{ sql: string }>({ query }));
  await bare([[fillLines(LARGE, 5000)]]);
  const sql = `SELECT json_group_array(json_array(${lineColumns})) FROM Remcost WHERE rpidnumber = ? AND rcinvent = 'Y'`;
  return async () => {
    const [model, place] = [find('#inventoryList .item'), document.createElement('div')];
    await waitForPaint();
    const start = performance.now();
    await bare([[{ sql, values: [LARGE] }]]);
    place.append(...Array.from({ length: 24 }, () => model.cloneNode(true)));
    find('#inventoryList').prepend(place);
    await waitForPaint();
    const taken = performance.now() - start;
    place.remove();
    return taken;
  };
}

export async function measureInventory() {
  await run(fillLines(LARGE, 5000));
  await run(fillLines(USUAL, 150));
  await run(fillLines(SMALL, 50));
  const opened = await compare(31, { ours: () => open(LARGE), bare: await bareOpening() });
  const usual = await compare(31, { usual: () => open(USUAL), small: () => open(SMALL) });
  const added = await compare(3, { large: () => taps(LARGE, 'Yes'), small: () => taps(SMALL, 'Yes') });
  const raised = await compare(3, { large: () => taps(LARGE, 'No'), small: () => taps(SMALL, 'No') });
  const keyed = await compare(3, { large: () => quantities(LARGE), small: () => quantities(SMALL) });
  const searched = await compare(3, { large: () => letters(3000), small: () => letters(100) });
  return { opened, usual, added, raised, keyed, searched };
}
