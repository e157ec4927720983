import { type DataMap, includeRowIds, parseDataMap } from '#database/map/dataMap';
import { serializeRows } from '#database/map/syncRequest';
import source from '../../../../xml/datamap.xml?raw';
import { type Reply, readReply, type SyncStamps } from './reply';

let map: DataMap | undefined;

/** Sent rows carry their row id on this device, by which the office answers them. */
function wireMap(): DataMap {
  map ??= includeRowIds(parseDataMap(source));
  return map;
}

/** The heavy work on messages, for either thread: it knows nothing of the session, the database or the screen. */
export const workerSteps = {
  /** Rows by map table, as the office reads them. */
  writeRows: (records: Record<string, object[]>): Blob => new Blob([serializeRows(wireMap(), records)]),
  readReply: ({ text, stamps }: { text: string; stamps: SyncStamps }): Reply => readReply(wireMap(), text, stamps),
};

export type WorkerSteps = typeof workerSteps;

/** What goes to the worker thread. */
export interface WorkerRequest {
  id: number;
  process: keyof WorkerSteps;
  data: unknown;
}

export interface WorkerReply {
  id: number;
  result?: unknown;
  failure?: string;
}

export const runWorkerStep = (process: keyof WorkerSteps, data: unknown): unknown =>
  (workerSteps[process] as (data: unknown) => unknown)(data);
