import { type DataMap, includeRowIds, parseDataMap } from '#database/map/dataMap';
import { serializeRows } from '#database/map/syncRequest';
import source from '../../../../xml/datamap.xml?raw';
import { parseServerReply, type ReplyInChunks, type SyncTimes } from './reply';

let dataMap: DataMap | undefined;

/**
 * Returns the map of tables and columns that is used for requests and replies. It includes the local row ID as a
 * column, because the server repeats the row ID of each sent row in its reply.
 */
function getWireMap(): DataMap {
  dataMap ??= includeRowIds(parseDataMap(source));
  return dataMap;
}

/**
 * The slow steps of the synchronisation. They run in the worker thread, or on the page's own thread if there is none.
 * Therefore they don't use the session, the database or the screen.
 */
export const workerSteps = {
  /** Returns the XML of the given rows, as the server reads it. The rows are given by table. */
  writeRows: (rowsByTable: Record<string, object[]>): Blob => new Blob([serializeRows(getWireMap(), rowsByTable)]),
  parseServerReply: ({ text, syncTimes }: { text: string; syncTimes: SyncTimes }): ReplyInChunks =>
    parseServerReply(getWireMap(), text, syncTimes),
};

export type WorkerSteps = typeof workerSteps;

/** The message with which the page asks the worker thread to run a step. */
export interface WorkerRequest {
  id: number;
  stepName: keyof WorkerSteps;
  input: unknown;
}

/** The message with which the worker thread replies: either the result of the step or the text of its error. */
export interface WorkerReply {
  id: number;
  result?: unknown;
  failure?: string;
}

export const runWorkerStep = (stepName: keyof WorkerSteps, input: unknown): unknown =>
  (workerSteps[stepName] as (input: unknown) => unknown)(input);
