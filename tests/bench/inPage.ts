import { database } from '#database/database';
import type { Statement } from '#device/sql/sql';

export { compare, median } from './compare';
export { createFormTimers } from './editorInPage';
export { measureInventory } from './inventoryInPage';
export { countLateFrames, createListTimers } from './listInPage';

import { type BareSql, openBareSql } from './bareSql';

/** What the measurements need inside the page. */

const USER = 'BENCH';

/** An inventory line as a crew enters it. */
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

/** Gives the jobs from number 1 on so many lines each; SQLite makes them up itself. Every other one stands in the kitchen. */
export function fillJobsStatement(jobs: number, lines: number): Statement {
  const { rpidnumber: _, rcno: __, rcroom: ___, ...same } = createItem(0);
  return {
    sql: `WITH RECURSIVE line (n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM line WHERE n + 1 < ${jobs * lines})
      INSERT INTO Remcost (rpidnumber, rcno, rcroom, ${Object.keys(same)})
      SELECT n / ${lines} + 1, n % ${lines} + 1, iif(n % 2, 'Kitchen', 'Garage'), ${Object.keys(same).map(() => '?')} FROM line`,
    values: Object.values(same),
  };
}

/** A catalogue as large companies have it. */
export const fillCatalogueStatement = (codes: number): Statement => ({
  sql: `WITH RECURSIVE line (n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM line WHERE n + 1 < ${codes})
    INSERT INTO Code (rowid, ctype, ccode, cdesc, csort, cmeters, ckgs, cdomtypes, cpackfilter)
    SELECT 'C' || n, ? ->> (n * 4 / ${codes}), 'C' || n, 'Wardrobe, ' || n || ' doors', n, '1.85', '85', 'DOM,INT', 'Box'
    FROM line`,
  values: ['["Furniture", "Packing", "Object", "Remprod"]'],
});

/** A picture of 12 megapixels with so much in it that it weighs as much as a real photo. */
export function createDetailedPicture(): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement('canvas'), { width: 4000, height: 3000 });
  const context = canvas.getContext('2d') as CanvasRenderingContext2D;
  for (let spot = 0; spot < 20_000; spot++) {
    context.fillStyle = `hsl(${spot % 360} 50% ${spot % 83}%)`;
    context.fillRect(Math.random() * 4000, Math.random() * 3000, 40, 40);
  }
  return canvas;
}

/** Makes a user who has nothing yet the current one, and opens a bare database with the same tables and indexes. */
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

/** The longest time for which a tap would have waited during the work. */
export async function measureLongestBlock(work: () => Promise<unknown>): Promise<number> {
  let longest = 0;
  let last = performance.now();
  const beat = () => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  };
  const timer = setInterval(beat);
  await work();
  clearInterval(timer);
  return longest;
}

/** Stands in for the office: answers every request with this text, and says when it came. */
export function mockOfficeReply(reply: string): { requestedAt: number } {
  const office = { requestedAt: 0 };
  // A network hands over bytes: making them of a text is not the app's work.
  const body = new Blob([reply]);
  globalThis.fetch = async () => {
    office.requestedAt = performance.now();
    return new Response(body);
  };
  return office;
}
