import type { AppEvents } from '#session/events';
import { replacedLines } from '#values/text/lines';

const REPLACED = 'You and a colleague have changed the same lines of the notes. Yours stand in place of these:\n\n%1';

/** What the user reads where he and a colleague have written the same line of these notes of a job anew. */
export function notesReplaced(job: string, notes: readonly Parameters<typeof replacedLines>[]): AppEvents['notice'][] {
  const lines = notes.flatMap((texts) => replacedLines(...texts) || []);
  const params = [job, ...lines].join('\n');
  return lines.length ? [{ title: 'Notes Changed', text: REPLACED, params, toOffice: params, isNews: true }] : [];
}
