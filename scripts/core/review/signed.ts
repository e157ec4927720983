import { changeFile } from '#core/media/stored/keeper';
import type { Rating } from '#database/rows';
import { file } from '#records/files/file';
import { isText, type Question } from './question';

/** Whether an answer says anything else than the one before. */
export const isNews = ({ row }: Question, answer: Partial<Rating>): boolean =>
  (['raanswer', 'racomments'] as const).some(
    (column) => answer[column] !== undefined && answer[column] !== row.peek()[column],
  );

/** The signatures that were given for something else once this question changes: for what stands above, and for all that had been answered. */
export function signedOver(changed: Question, questions: readonly Question[]): Question[] {
  if (changed.kind === 'signature' || isText(changed)) return [];
  const { raanswer, racomments } = changed.row.peek();
  const place = questions.indexOf(changed);
  return questions.filter(
    ({ kind, row }, at) => kind === 'signature' && row.peek().raanswer && (raanswer || racomments || place < at),
  );
}

/** The pictures are kept, though no longer as the answers to these questions. */
export async function setAside(signatures: readonly Question[]): Promise<void> {
  for (const { id } of signatures)
    for (const given of await file.getDetails({ type: 'Signature', ref: String(id) }))
      await changeFile(given, { firef: `${id} earlier` });
}
