import type { SaveRow, TableName } from '#database/database';
import { isCodeTable } from '#database/files/files';
import { parseReplyStatus } from '../wire/replyStatus';

interface OfficeError {
  Error: string;
}

/** Received rows by the office's names of their tables, in local column names: inventory lines under `Reminvent`. */
export type Updates = { [T in TableName]?: SaveRow<T>[] } & {
  Reminvent?: SaveRow<'Remcost'>[];
  Tavu_Error?: OfficeError[];
};

/** What became of one request. */
export interface SyncResult {
  /** "unanswered" may have been done or not: perhaps only the reply was lost. Of "offline" the user has been told. */
  outcome: 'done' | 'refused' | 'unanswered' | 'offline';
  /** What came. Downloaded files stand under `File`, whole. */
  updates: Updates;
  /** Why it was not done, or what the office remarks on it: its own words, or ours where it had none. */
  reason: string;
  /** Nobody has answered at all. */
  isOfficeUnreachable: boolean;
  /** The user reads the reason elsewhere. */
  isReasonShown: boolean;
  /** The office refused some changes, which stay on this device; all others went. */
  isPartlyRefused: boolean;
  /** How many entries of the change log went with it. */
  sent: number;
  /** More waits for the next message: this one was cut short, or what came with its answer gave something new to send. */
  needsAnotherRequest: boolean;
}

export const createSyncResult = (given: Partial<SyncResult> = {}): SyncResult => ({
  outcome: 'unanswered',
  updates: {},
  reason: '',
  isOfficeUnreachable: false,
  isReasonShown: false,
  isPartlyRefused: false,
  sent: 0,
  needsAnotherRequest: false,
  ...given,
});

/** The office begins a refusal with "FALSE". Alone, that also stands for a service that lost its database on the way. */
export function parseRefusal(text: string): Partial<SyncResult> {
  const { details: reason } = parseReplyStatus(text);
  return { outcome: reason ? 'refused' : 'unanswered', reason };
}

/** Whoever takes in a new row answers with its key: nothing at all is somebody else's answer to it. */
export const needsKeyInReply = (table: string, status: unknown): boolean =>
  status === 'A' && table !== 'Event' && !isCodeTable(table);
