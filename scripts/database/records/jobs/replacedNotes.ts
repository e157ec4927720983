import { type AppEvents, events } from '#session/events';

const REPLACED = 'You and a colleague have changed the same lines of the notes. Yours stand in place of these:\n\n%1';

/** What the user reads when he and a colleague have written the same line of a job's notes anew. */
export const notesReplaced = (job: string, lines: string): AppEvents['notice'] => {
  const params = `${job}\n${lines}`;
  return { title: 'Notes Changed', text: REPLACED, params, toOffice: params, isNews: true };
};

export function tellReplaced(job: string, lines: string): void {
  if (lines) events.emit('notice', notesReplaced(job, lines));
}
