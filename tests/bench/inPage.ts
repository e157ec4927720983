import { database } from '#database/database';
import type { Statement } from '#device/sql/sql';

export { compare, median } from './compare';
export { createFormTimers } from './editorInPage';
export { measureInventory } from './inventoryInPage';
export { countLateFrames, createListTimers } from './listInPage';

import { type BareSql, openBareSql } from './bareSql';

/* These functions run in the page, beside the app. The app's modules include them as `bench`. */

const USER = 'BENCH';

/** The item has the values that a crew usually enters. */
export const createItem = (number: number, rpidnumber = '100201') => ({
  rpidnumber,
  rcno: String(number),
  rctype: 'Furniture',
  rcactuals: 'A',
  rcdesc: 'Sofa, three seats',
  rcroom: 'Living room',
  rcqty: '1',
  rccube: '1.25',
  rccubetot: '1.25',
  rckgs: '85',
  rckgstotal: '85',
  rccondition: 'Scratched, worn',
  rcbarcode: '4006381333931',
  rcpacker: 'KB',
  rcdate: '05/03/24',
  rcdateiso: '2024-03-05',
});

export const insertStatement = (row: Record<string, string>): Statement => ({
  sql: `INSERT INTO Remcost (${Object.keys(row)}) VALUES (${Object.keys(row).map(() => '?')})`,
  values: Object.values(row),
});

/**
 * The jobs have the numbers "1", "2" and so on, and half of their items are in the kitchen. SQLite creates the rows
 * itself, which is much faster than to pass them.
 */
export function fillJobsStatement(jobCount: number, itemsPerJob: number): Statement {
  const { rpidnumber: _, rcno: __, rcroom: ___, ...commonValues } = createItem(0);
  const placeholders = Object.keys(commonValues).map(() => '?');
  return {
    sql: `WITH RECURSIVE line (n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM line WHERE n + 1 < ${jobCount * itemsPerJob})
      INSERT INTO Remcost (rpidnumber, rcno, rcroom, ${Object.keys(commonValues)})
      SELECT n / ${itemsPerJob} + 1, n % ${itemsPerJob} + 1, iif(n % 2, 'Kitchen', 'Garage'), ${placeholders} FROM line`,
    values: Object.values(commonValues),
  };
}

export const fillCatalogueStatement = (codeCount: number): Statement => ({
  sql: `WITH RECURSIVE line (n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM line WHERE n + 1 < ${codeCount})
    INSERT INTO Code (rowid, ctype, ccode, cdesc, csort, cmeters, ckgs, cdomtypes, cpackfilter)
    SELECT 'C' || n, ? ->> (n * 4 / ${codeCount}), 'C' || n, 'Wardrobe, ' || n || ' doors', n, '1.85', '85', 'DOM,INT', 'Box'
    FROM line`,
  values: ['["Furniture", "Packing", "Object", "Remprod"]'],
});

/** The picture has so many details that its file is as large as that of a real photo. */
export function createDetailedPicture(): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement('canvas'), { width: 4000, height: 3000 });
  const context = canvas.getContext('2d') as CanvasRenderingContext2D;
  for (let square = 0; square < 20_000; square++) {
    context.fillStyle = `hsl(${square % 360} 50% ${square % 83}%)`;
    context.fillRect(Math.random() * 4000, Math.random() * 3000, 40, 40);
  }
  return canvas;
}

/**
 * Opens the app's database without any data, and a plain one with the same tables and indexes. Returns the function
 * that runs statements on the plain one.
 */
export async function openDatabases(): Promise<BareSql> {
  await database.open();
  await database.openUser(USER);
  const query = "SELECT sql FROM sqlite_master WHERE tbl_name IN ('Remcost', 'Sync') AND sql IS NOT NULL";
  const schema = await database.qp<{ sql: string }>({ query });
  return openBareSql(schema);
}

export async function measureTime(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/**
 * Returns the longest time for which the page didn't react to taps, in milliseconds. A timer that runs all the time
 * notices each pause.
 */
export async function measureLongestBlock(work: () => Promise<unknown>): Promise<number> {
  let longestPause = 0;
  let lastTime = performance.now();
  const measurePause = () => {
    const now = performance.now();
    longestPause = Math.max(longestPause, now - lastTime);
    lastTime = now;
  };
  const timer = setInterval(measurePause);
  await work();
  clearInterval(timer);
  return longestPause;
}

/** Every request gets this reply. `requestedAt` is the time of the last request. */
export function mockServerReply(reply: string): { requestedAt: number } {
  const server = { requestedAt: 0 };
  // A real reply arrives as bytes. Convert the text before the measurement begins.
  const body = new Blob([reply]);
  globalThis.fetch = async () => {
    server.requestedAt = performance.now();
    return new Response(body);
  };
  return server;
}
