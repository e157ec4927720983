export interface Verdict {
  /** "" when the answer begins otherwise: with rows, or it is not the office's. */
  word: '' | 'TRUE' | 'FALSE' | 'ERROR' | 'LOCKED';
  /** What the office adds: its reason, or the number of what it has made. */
  rest: string;
}

/** The word with which the office begins an answer, in any case. After "TRUE" comes a number at most: "True North Hotel" is none. */
export function verdictOf(reply: string): Verdict {
  const [, word = '', rest = ''] =
    /^\s*(TRUE(?=[\s:.,;-]*\S*\s*$)|FALSE|ERROR|LOCKED)[\s:.,;-]*(.*)$/is.exec(reply) ?? [];
  return { word: word.toUpperCase() as Verdict['word'], rest: rest.trimEnd() };
}
