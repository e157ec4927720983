import {
  type BatchOptions,
  type PackedBatch,
  type PackedResult,
  SqlError,
  type SqlFailure,
  type SqlRequests,
  type SqlValue,
  type Statement,
} from './protocol';

export type { BatchOptions, SqlCause, SqlValue, Statement } from './protocol';
export { SqlError } from './protocol';

export type SqlRow = Record<string, SqlValue>;

export interface SqlResult {
  rows: SqlRow[];
  /** The row ID of the last inserted row. Is only meaningful for an INSERT. */
  insertId: number;
  changes: number;
}

export interface SqlFile {
  readonly name: string;
  /** Runs the statements in order in one transaction: all of them or none. */
  run(statements: readonly Statement[], options?: BatchOptions): Promise<SqlResult[]>;
  close(): Promise<void>;
}

export type SqlChannel = <K extends keyof SqlRequests>(
  op: K,
  ...args: SqlRequests[K]['args']
) => Promise<SqlRequests[K]['result']>;

interface PendingRequest {
  op: keyof SqlRequests;
  args: unknown[];
  isRepeated?: boolean;
  resolve(result: never): void;
  reject(error: Error): void;
}

interface Reply {
  id: number;
  result?: unknown;
  failure?: SqlFailure;
}

/** If the system closes the files, a new worker gets the pending requests. `protocol` explains this second try. */
function createWorkerChannel(): SqlChannel {
  const pendingRequests = new Map<number, PendingRequest>();
  let lastId = 0;
  let worker = startWorker();

  function startWorker(): Worker {
    const newWorker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module', name: 'database' });
    newWorker.onmessage = ({ data }: MessageEvent<Reply>) => handleReply(data);
    newWorker.onerror = ({ message }) => {
      for (const request of pendingRequests.values()) request.reject(new SqlError({ cause: 'refused', message }));
      pendingRequests.clear();
    };
    return newWorker;
  }

  function replaceWorker(): void {
    // The old worker may still lock some of the files.
    worker.terminate();
    worker = startWorker();
    for (const [id, { op, args }] of pendingRequests) worker.postMessage({ id, op, args });
  }

  function handleReply({ id, result, failure }: Reply): void {
    const request = pendingRequests.get(id);
    if (!request) return;
    const hasLostFiles = failure?.cause === 'lost';
    if (hasLostFiles && !request.isRepeated) {
      request.isRepeated = true;
      if (request.op === 'run') request.args.push(failure.results ?? []); // the argument `firstResults`
    } else {
      pendingRequests.delete(id);
      // If the new worker loses the files as well, the device is full.
      if (failure) request.reject(new SqlError(hasLostFiles ? { ...failure, cause: 'full' } : failure));
      else request.resolve(result as never);
    }
    if (hasLostFiles) replaceWorker();
  }

  return (op, ...args) =>
    new Promise((resolve, reject) => {
      pendingRequests.set(++lastId, { op, args, resolve, reject });
      worker.postMessage({ id: lastId, op, args });
    });
}

let channel: SqlChannel | undefined;
const getChannel = (): SqlChannel => {
  channel ??= createWorkerChannel();
  return channel;
};
const send: SqlChannel = (op, ...args) => getChannel()(op, ...args);

function packBatch(statements: readonly Statement[], options?: BatchOptions): PackedBatch {
  const batch: PackedBatch = { ...options, sqlTexts: [], sqlIndexes: [], values: [], upcomingLength: 0 };
  const indexesBySql = new Map<string, number>();
  for (const { sql, values, upcomingLength = 0 } of statements) {
    let index = indexesBySql.get(sql);
    if (index === undefined) {
      index = batch.sqlTexts.push(sql) - 1;
      indexesBySql.set(sql, index);
    }
    batch.sqlIndexes.push(index);
    batch.values.push(values ?? []);
    batch.upcomingLength += upcomingLength; // the characters that have to be stored later
  }
  return batch;
}

/*
 * These two functions are the same on purpose. Browsers optimise each function for the kinds of rows that it gets, and
 * copy much faster if there are few kinds. So long lists have a function of their own.
 */
const copyRowOfLongList = (row: SqlRow): SqlRow => ({ ...row });
const copyRowOfShortList = (row: SqlRow): SqlRow => ({ ...row });

function unpackResult({ columns, rows, insertId, changes }: PackedResult): SqlResult {
  const valuesOfRows: SqlValue[][] = JSON.parse(rows);
  const copyRow = valuesOfRows.length > 500 ? copyRowOfLongList : copyRowOfShortList;
  // Copy an empty row and fill in its values, because adding a hundred columns one by one takes much longer.
  const emptyRow: SqlRow = Object.fromEntries(columns.map((column) => [column, '']));
  return {
    insertId,
    changes,
    rows: valuesOfRows.map((values) => {
      const row = copyRow(emptyRow);
      for (let i = 0; i < values.length; i++) if (values[i] !== '') row[columns[i] as string] = values[i] as SqlValue;
      return row;
    }),
  };
}

export const sql = {
  /** Call this early, so that the worker gets ready while the app does other things. */
  startWorker: (): void => void getChannel(),

  async open(name: string): Promise<SqlFile> {
    await send('open', name);
    return {
      name,
      run: async (statements, options) => (await send('run', name, packBatch(statements, options))).map(unpackResult),
      close: () => send('close', name),
    };
  },

  /** The file may still be open. */
  remove: (name: string): Promise<void> => send('remove', name),

  listFiles: (): Promise<string[]> => send('names'),

  /** Reserves storage for important writes, so that even a full device can delete rows and record what was sent. */
  reserveSpace: (): Promise<void> => send('reserve'),

  /** Replaces the worker, for tests that run outside a browser. */
  setChannel(newChannel: SqlChannel): void {
    channel = newChannel;
  },
};
