import type { Statement } from '../../scripts/device/sql/sql';

/** Milliseconds that the transactions take on a bare SQLite; the schema is SQL text. */
export function bareSql(schema: string, transactions: Statement[][]): Promise<number> {
  const worker = new Worker(new URL('./bareWorker.ts', import.meta.url), { type: 'module' });
  return new Promise((resolve, reject) => {
    worker.onmessage = ({ data }) => {
      worker.terminate();
      resolve(data);
    };
    worker.onerror = reject;
    worker.postMessage({ schema, transactions });
  });
}
