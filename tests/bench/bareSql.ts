import type { Statement } from '#device/sql/sql';

/** Returns how many milliseconds the transactions took. */
export type BareSql = (transactions: Statement[][]) => Promise<number>;

/** A database without the app shows how fast SQLite itself is on this machine. `schema` creates its tables. */
export async function openBareSql(schema: Statement[]): Promise<BareSql> {
  const worker = new Worker(new URL('./bareWorker.ts', import.meta.url), { type: 'module' });
  const run: BareSql = (transactions) =>
    new Promise((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.onerror = reject;
      worker.postMessage(transactions);
    });
  await run([schema]);
  return run;
}
