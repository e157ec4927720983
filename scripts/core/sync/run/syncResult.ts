import type { SaveRow, TableName } from '#database/database';
import { isCodeTable } from '#database/files/files';
import { parseReplyStatus } from '../wire/replyStatus';

interface OfficeError {
  Error: string;
}

/** The received rows by table. Items of the inventory are under `Reminvent`, the office's name for them. */
export type Updates = { [T in TableName]?: SaveRow<T>[] } & {
  Reminvent?: SaveRow<'Remcost'>[];
  Tavu_Error?: OfficeError[];
};

/** The result of a request to the office. */
export interface SyncResult {
  /**
   * - "done": the office has done it
   * - "refused": the office has replied that it didn't do it
   * - "unanswered": there was no usable reply. The office may have done it, if only the reply was lost
   * - "offline": there is no network. The user has already read that
   */
  outcome: 'done' | 'refused' | 'unanswered' | 'offline';
  /** The received rows. Downloaded files are complete, under `File`. */
  updates: Updates;
  /**
   * Why the request failed, or a remark of the office. It is the office's text, or the app's if the office gave none.
   */
  reason: string;
  /** There was no reply at all, not even from another server. */
  isServerUnreachable: boolean;
  /** The user reads the reason elsewhere, so the caller doesn't need to show it. */
  isReasonShown: boolean;
  /** The office has refused some of the changes. They stay on this device. All others were sent. */
  isPartlyRefused: boolean;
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
  isReasonShown: false,
  isPartlyRefused: false,
  sentCount: 0,
  needsAnotherRequest: false,
  ...given,
});

/**
 * Returns the result for a reply that begins with "FALSE". With a reason, the office has refused the request. Without
 * one, the web service may just have lost its database on the way, so it isn't known whether the request was done.
 */
export function parseRefusal(text: string): Partial<SyncResult> {
  const { details: reason } = parseReplyStatus(text);
  return { outcome: reason ? 'refused' : 'unanswered', reason };
}

/**
 * Whether the office's reply must contain a key for a sent row, because the row is new (status "A"). A reply without
 * any rows then doesn't come from the office. Events and codes don't get a key.
 */
export const needsKeyInReply = (table: string, status: unknown): boolean =>
  status === 'A' && table !== 'Event' && !isCodeTable(table);
