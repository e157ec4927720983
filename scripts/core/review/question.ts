import { type Signal, signal } from '@preact/signals-core';
import type { Rating } from '#database/rows';
import { meaningOf } from '#records/reviews/answerMeaning';
import { getBuffer } from '#session/codes';
import type { CodeRow } from '#session/rows';
import { getType } from './answerKinds';

/** A question of a review. Its answer is a signal of its own, so that giving it redraws no other. */
export interface Question {
  id: number;
  /** Blank throughout when the office has taken the question away. */
  code: CodeRow;
  kind: string;
  row: Signal<Rating>;
}

export const codeOf = ({ racode }: Pick<Rating, 'racode'>): CodeRow => getBuffer('Rating', racode).record;

export function questionOf(row: Rating): Question {
  const code = codeOf(row);
  return { id: row.tableID, code, kind: getType(code.cex), row: signal(row) };
}

/** Stands among the questions without being one. */
export const isText = ({ code }: Question): boolean => !meaningOf(code.cex).asks;
