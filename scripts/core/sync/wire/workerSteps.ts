import { type DataMap, includeRowIds, parseDataMap } from '#database/map/dataMap';
import { serializeRows } from '#database/map/syncRequest';
import source from '../../../../xml/datamap.xml?raw';
import { type ParsedReply, parseServerReply, type SyncStamps } from './reply';

let dataMap: DataMap | undefined;

/**
 * Returns the map of tables and columns for the exchange with the office. Rows are sent with their row ID on this
 * device, because the office repeats it in its reply.
 */
function getWireMap(): DataMap {
  dataMap ??= includeRowIds(parseDataMap(source));
  return dataMap;
}

/**
 * The slow steps of the synchronisation. They run on the worker thread, or on the page's own thread if there is none.
 * Therefore they don't use the session, the database or the screen.
 */
export const workerSteps = {
  /** Returns the rows, which are given by table, as the XML that the office reads. */
  writeRows: (records: Record<string, object[]>): Blob => new Blob([serializeRows(getWireMap(), records)]),
  parseServerReply: ({ text, stamps }: { text: string; stamps: SyncStamps }): ParsedReply =>
    parseServerReply(getWireMap(), text, stamps),
};

export type WorkerSteps = typeof workerSteps;

/** What the page sends to the worker thread. */
export interface WorkerRequest {
  id: number;
  process: keyof WorkerSteps;
  data: unknown;
}

/** What the worker thread sends back. */
export interface WorkerReply {
  id: number;
  result?: unknown;
  failure?: string;
}

export const runWorkerStep = (process: keyof WorkerSteps, data: unknown): unknown =>
  (workerSteps[process] as (data: unknown) => unknown)(data);
