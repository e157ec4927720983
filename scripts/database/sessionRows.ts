import type { DiaryEntry, Job, ReferenceData } from './rows';

/**
 * The session has copies of the current user, job and diary entry. This adds the columns of their tables to the types
 * of these copies.
 */
declare module '#session/rows' {
  interface ReferenceRow extends ReferenceData {}
  interface JobRow extends Job {}
  interface DiaryEntryRow extends DiaryEntry {}
}
