import { type DataMap, readDataMap, withRowIds } from '#database/map/dataMap';
import { writeRows } from '#database/map/syncMessage';
import source from '../../../../xml/datamap.xml?raw';
import { type Reply, readReply, type Stamps } from './reply';

let map: DataMap | undefined;

/** Sent rows carry their row id on this device, by which the office answers them. */
function wireMap(): DataMap {
  map ??= withRowIds(readDataMap(source));
  return map;
}

/** The heavy work on messages, for either thread: it knows nothing of the session, the database or the screen. */
export const steps = {
  /** Rows by map table, as the office reads them. */
  writeRows: (records: Record<string, object[]>): Blob => new Blob([writeRows(wireMap(), records)]),
  readReply: ({ text, stamps }: { text: string; stamps: Stamps }): Reply => readReply(wireMap(), text, stamps),
};

export type Steps = typeof steps;

/** What goes to the worker thread. */
export interface WorkerRequest {
  id: number;
  process: keyof Steps;
  data: unknown;
}

export interface WorkerAnswer {
  id: number;
  result?: unknown;
  failure?: string;
}

export const runStep = (process: keyof Steps, data: unknown): unknown =>
  (steps[process] as (data: unknown) => unknown)(data);
