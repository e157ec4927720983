import { type DataMap, includeRowIds, parseDataMap } from '#database/map/dataMap';
import { serializeRows } from '#database/map/syncRequest';
import source from '../../../../xml/datamap.xml?raw';
import { parseServerReply, type ReplyInChunks, type SyncTimes } from './reply';

let dataMap: DataMap | undefined;

/** With row IDs, because the server repeats the row ID of each sent row in its reply. */
function getWireMap(): DataMap {
  dataMap ??= includeRowIds(parseDataMap(source));
  return dataMap;
}

/**
 * These steps run in the worker thread, or on the page's own thread if there is none. So they don't use the session,
 * the database or the screen.
 */
export const workerSteps = {
  writeRows: (rowsByTable: Record<string, object[]>): Blob => new Blob([serializeRows(getWireMap(), rowsByTable)]),
  parseServerReply: ({ text, syncTimes }: { text: string; syncTimes: SyncTimes }): ReplyInChunks =>
    parseServerReply(getWireMap(), text, syncTimes),
};

export type WorkerSteps = typeof workerSteps;

export interface WorkerRequest {
  id: number;
  stepName: keyof WorkerSteps;
  input: unknown;
}

export interface WorkerReply {
  id: number;
  result?: unknown;
  failure?: string;
}

export const runWorkerStep = (stepName: keyof WorkerSteps, input: unknown): unknown =>
  (workerSteps[stepName] as (input: unknown) => unknown)(input);
