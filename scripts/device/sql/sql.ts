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
  /** The number of rows that were inserted, changed or deleted. */
  changes: number;
}

export interface SqlFile {
  readonly name: string;
  /** Runs the statements in order in one transaction: all of them or none. */
  run(statements: readonly Statement[], options?: BatchOptions): Promise<SqlResult[]>;
  close(): Promise<void>;
}

/** Sends a request to the worker that has opened the files, and returns its result. */
export type SqlChannel = <K extends keyof SqlRequests>(
  op: K,
  ...args: SqlRequests[K]['args']
) => Promise<SqlRequests[K]['result']>;

interface PendingRequest {
  op: keyof SqlRequests;
  args: unknown[];
  /** The system has closed the files while the first worker ran the request. This is the second try. */
  isRepeated?: boolean;
  resolve(result: never): void;
  reject(error: Error): void;
}

interface Reply {
  id: number;
  result?: unknown;
  failure?: SqlFailure;
}

/**
 * Starts the web worker that runs SQL, and returns the function that sends requests to it. Phones close the database
 * files of an app in the background. Then this function replaces the worker and retries the pending requests.
 */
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
      // If only the end of the transaction has failed, the new worker checks by these results whether it was stored.
      if (request.op === 'run') request.args.push(failure.results ?? []);
    } else {
      pendingRequests.delete(id);
      // If the files are closed again right after they were opened, the device is full. Some browsers don't report this
      // directly.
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

/**
 * Packs SQL statements into one message for the database worker. Each SQL text is only sent once, even if thousands of
 * statements use it with different values. `upcomingLength` is the number of characters that will be stored later
 * because of these statements.
 */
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
    batch.upcomingLength += upcomingLength;
  }
  return batch;
}

/*
 * These two functions are the same on purpose. Browsers optimise each function for the kinds of rows that it gets, and
 * copy much faster if there are few kinds. So long lists have a function of their own.
 */
const copyRowOfLongList = (row: SqlRow): SqlRow => ({ ...row });
const copyRowOfShortList = (row: SqlRow): SqlRow => ({ ...row });

/**
 * Unpacks a result of the database worker: converts each row from a list of values to an object with the column names.
 */
function unpackResult({ columns, rows, insertId, changes }: PackedResult): SqlResult {
  const valuesOfRows: SqlValue[][] = JSON.parse(rows);
  // Both functions do the same, but browsers copy rows faster if long lists have a function of their own.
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

/** The SQLite databases on the device. Each database is a file with a name. */
export const sql = {
  /** Starts the worker early, so that it gets ready while the app does other things. */
  startWorker: (): void => void getChannel(),

  async open(name: string): Promise<SqlFile> {
    await send('open', name);
    return {
      name,
      run: async (statements, options) => (await send('run', name, packBatch(statements, options))).map(unpackResult),
      close: () => send('close', name),
    };
  },

  /** Closes a file and deletes it with all of its data. */
  remove: (name: string): Promise<void> => send('remove', name),

  listFiles: (): Promise<string[]> => send('names'),

  /** Reserves storage for important writes, so that even a full device can delete rows and record what was sent. */
  reserveSpace: (): Promise<void> => send('reserve'),

  /** Replaces the worker, for tests that run outside a browser. */
  setChannel(newChannel: SqlChannel): void {
    channel = newChannel;
  },
};
