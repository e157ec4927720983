import type { DiaryEntry, Job, ReferenceData } from './rows';

/** The session itself only lists the columns that it reads. This adds all others to its types. */
declare module '#session/rows' {
  interface ReferenceRow extends ReferenceData {}
  interface JobRow extends Job {}
  interface DiaryEntryRow extends DiaryEntry {}
}
