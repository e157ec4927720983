import type { Books } from '../books';
import type { Tables } from '../company/company';
import type { JobEntry } from '../readMessage';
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
