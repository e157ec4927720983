import type { SaveRow, TableName } from '#database/database';
import { isSharedTable } from '#database/files/files';
import { parseReplyStatus } from '../wire/replyStatus';

interface ServerError {
  Error: string;
}

/** Items of the inventory are under `Reminvent`, the server's name for them. */
export type Updates = { [T in TableName]?: SaveRow<T>[] } & {
  Reminvent?: SaveRow<'Remcost'>[];
  Tavu_Error?: ServerError[];
};

export interface SyncResult {
  /**
   * - "done": the server has done what was requested
   * - "refused": the server has replied that it didn't do what was requested
   * - "unanswered": there was no usable reply. If only the reply was lost, the server may have done what was requested
   * - "offline": there is no network, and the user has already read this
   */
  outcome: 'done' | 'refused' | 'unanswered' | 'offline';
  /** Downloaded files are complete, under `File`. */
  updates: Updates;
  /**
   * Why the request failed, or a remark of the server. The text comes from the server, or from the app if the server
   * gave no reason.
   */
  reason: string;
  /** There was no reply at all, not even from a Wi-Fi's login page. */
  isServerUnreachable: boolean;
  /**
   * The server has refused a new job, because another job already has the number that the user has typed. The user is
   * asked for another number, so the caller doesn't need to show the reason.
   */
  isJobNumberRefused: boolean;
  /** The server has refused some of the changes. They stay on this device. All others were sent. */
  areSomeChangesRefused: boolean;
  /** The number of entries of the change log that were sent. */
  sentCount: number;
  /** There are more changes to send: not all fitted into this request, or the reply has led to new changes. */
  needsAnotherRequest: boolean;
}

export const createSyncResult = (given: Partial<SyncResult> = {}): SyncResult => ({
  outcome: 'unanswered',
  updates: {},
  reason: '',
  isServerUnreachable: false,
  isJobNumberRefused: false,
  areSomeChangesRefused: false,
  sentCount: 0,
  needsAnotherRequest: false,
  ...given,
});

export const isPartialRefusal = ({ isJobNumberRefused, areSomeChangesRefused }: SyncResult): boolean =>
  isJobNumberRefused || areSomeChangesRefused;

/**
 * Without a reason, the server may just have lost the connection to its database, so it isn't known whether the request
 * was done.
 */
export function parseRefusal(text: string): Partial<SyncResult> {
  const { details: reason } = parseReplyStatus(text);
  return { outcome: reason ? 'refused' : 'unanswered', reason };
}

/** "A" is a new row. The server replies with its key, except for events and reference data. */
export const needsKeyInReply = (table: string, status: unknown): boolean =>
  status === 'A' && table !== 'Event' && !isSharedTable(table);
