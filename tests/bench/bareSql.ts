import type { Statement } from '#device/sql/sql';

/** Runs transactions on a bare SQLite, and answers the milliseconds that they took there. */
export type BareSql = (transactions: Statement[][]) => Promise<number>;

/** Opens an empty database beside the app's own, with tables built by the same statements. */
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
