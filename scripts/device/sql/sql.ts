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
  /** Row id of the last insert so far; only meaningful right after an insert. */
  insertId: number;
  /** Rows that an insert, update or delete touched. */
  changes: number;
}

export interface SqlFile {
  readonly name: string;
  /** Runs the statements in order in one transaction: all of them or none. */
  run(statements: readonly Statement[], options?: BatchOptions): Promise<SqlResult[]>;
  close(): Promise<void>;
}

/** Carries a request to the thread that holds the files. */
export type SqlChannel = <K extends keyof SqlRequests>(
  op: K,
  ...args: SqlRequests[K]['args']
) => Promise<SqlRequests[K]['answer']>;

interface Waiting {
  op: keyof SqlRequests;
  args: unknown[];
  /** Whether its first thread has lost the files over it. */
  isRepeated?: boolean;
  resolve(answer: never): void;
  reject(error: Error): void;
}

interface Message {
  id: number;
  answer?: unknown;
  failure?: SqlFailure;
}

/** Phones take the files away from an app that was put aside. Then a new thread opens them, and does what was asked. */
function workerChannel(): SqlChannel {
  const waiting = new Map<number, Waiting>();
  let last = 0;
  let worker = start();

  function start(): Worker {
    const next = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module', name: 'database' });
    next.onmessage = ({ data }: MessageEvent<Message>) => settle(data);
    next.onerror = ({ message }) => {
      for (const request of waiting.values()) request.reject(new SqlError({ cause: 'refused', message }));
      waiting.clear();
    };
    return next;
  }

  function startAnew(): void {
    // It may still hold some of the files.
    worker.terminate();
    worker = start();
    for (const [id, { op, args }] of waiting) worker.postMessage({ id, op, args });
  }

  function settle({ id, answer, failure }: Message): void {
    const request = waiting.get(id);
    if (!request) return;
    const isLost = failure?.cause === 'lost';
    if (isLost && !request.isRepeated) {
      request.isRepeated = true;
      if (request.op === 'run') request.args.push(failure.results ?? []);
    } else {
      waiting.delete(id);
      // Files that were opened a moment ago refuse a write only for want of room; not every browser says so.
      if (failure) request.reject(new SqlError(isLost ? { ...failure, cause: 'full' } : failure));
      else request.resolve(answer as never);
    }
    if (isLost) startAnew();
  }

  return (op, ...args) =>
    new Promise((resolve, reject) => {
      waiting.set(++last, { op, args, resolve, reject });
      worker.postMessage({ id: last, op, args });
    });
}

let channel: SqlChannel | undefined;
const connected = (): SqlChannel => {
  channel ??= workerChannel();
  return channel;
};
const send: SqlChannel = (op, ...args) => connected()(op, ...args);

function pack(statements: readonly Statement[], options?: BatchOptions): PackedBatch {
  const batch: PackedBatch = { ...options, texts: [], steps: [], values: [], upcomingLength: 0 };
  const places = new Map<string, number>();
  for (const { sql, values, upcomingLength = 0 } of statements) {
    let place = places.get(sql);
    if (place === undefined) {
      place = batch.texts.push(sql) - 1;
      places.set(sql, place);
    }
    batch.steps.push(place);
    batch.values.push(values ?? []);
    batch.upcomingLength += upcomingLength;
  }
  return batch;
}

/** Browsers copy a row many times faster at a place that sees few kinds of them: so long lists have their own. */
const copyOfMany = (row: SqlRow): SqlRow => ({ ...row });
const copyOfFew = (row: SqlRow): SqlRow => ({ ...row });

function unpack({ columns, rows, insertId, changes }: PackedResult): SqlResult {
  const found: SqlValue[][] = JSON.parse(rows);
  const copy = found.length > 500 ? copyOfMany : copyOfFew;
  // Copying a whole row is many times faster than growing one by a hundred columns.
  const blank: SqlRow = Object.fromEntries(columns.map((column) => [column, '']));
  return {
    insertId,
    changes,
    rows: found.map((cells) => {
      const row = copy(blank);
      for (let i = 0; i < cells.length; i++) if (cells[i] !== '') row[columns[i] as string] = cells[i] as SqlValue;
      return row;
    }),
  };
}

/** The database files of the device, each an SQLite database opened by name. */
export const sql = {
  /** Has the engine made ready while the app still does other things; the first request waits for the rest. */
  prepare: (): void => void connected(),

  async open(name: string): Promise<SqlFile> {
    await send('open', name);
    return {
      name,
      run: async (statements, options) => (await send('run', name, pack(statements, options))).map(unpack),
      close: () => send('close', name),
    };
  },

  /** Deletes the file with all it holds; closes it first. */
  remove: (name: string): Promise<void> => send('remove', name),

  listFiles: (): Promise<string[]> => send('names'),

  /** Puts room by, so that a full device can still note what was sent, and delete. */
  reserveSpace: (): Promise<void> => send('reserve'),

  /** Replaces the way to the files, for tests that run outside a browser. */
  connect(to: SqlChannel): void {
    channel = to;
  },
};
