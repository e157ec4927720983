import type { JobEntry } from '../../scripts/database/syncMessage';
import type { Books, Entry } from '../books';
import type { Tables } from '../company/company';
import type { Cells } from '../company/table';
import type { Reception } from '../receive';
import type { Staff } from '../staff';

/** What an answer is made from. */
export interface Desk {
  books: Books;
  staff: Staff;
  reception: Reception;
  /** Documents that were made on request and wait to be fetched, by their id. */
  documents: Map<string, Document>;
}

export interface Document {
  name: string;
  data: string;
  encoding: string;
}

/** One entry of a request's jobs list, and who asks. */
export interface Question extends JobEntry {
  user: string;
  header: Record<string, string>;
}

/** Rows for the device, or a text that begins with "TRUE" or "FALSE". */
export type Answer = (desk: Desk, question: Question) => Partial<Tables> | string;

/** Clocks differ: a little too much is sent rather than a change missed. */
const MARGIN = 2 * 60_000;

/** The moment that a sync token names. */
export const timeOf = (token: string): number =>
  Date.parse(token.replace(/^(..)(..)(..)(..)(..)(..)(...)$/, '20$1-$2-$3T$4:$5:$6.$7Z'));

function minus(token: string): string {
  const time = timeOf(token);
  return Number.isNaN(time) ? '' : new Date(time - MARGIN).toISOString().replace(/\D/g, '').slice(2);
}

/** Whether an entry has changed since a device received it; without a token it wants everything. */
export function isNews(lastSync: string | undefined): (entry: Entry) => boolean {
  const since = lastSync && lastSync.length === 15 ? minus(lastSync) : '';
  return ({ changed, gone }) => (since ? changed > since : !gone || !!changed);
}

/** A deleted row goes as its keys and a mark. */
export const markGone = ({ row, gone }: Entry, keys: string, status: string): Cells =>
  gone ? Object.fromEntries([...keys.split(',').map((key) => [key, row[key] ?? '']), [status, 'D']]) : row;
