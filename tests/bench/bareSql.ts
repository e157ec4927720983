import type { Statement } from '#device/sql/sql';

/** Runs transactions on plain SQLite, without the app. Returns how many milliseconds they took. */
export type BareSql = (transactions: Statement[][]) => Promise<number>;

/**
 * Opens an empty database beside those of the app, with tables that the statements of `schema` create. It shows how
 * fast SQLite itself is on this machine.
 */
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
