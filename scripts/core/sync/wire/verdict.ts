export interface Verdict {
  /** "" when the answer begins otherwise: with rows, or it is not the office's. */
  word: '' | 'TRUE' | 'FALSE' | 'ERROR' | 'LOCKED';
  /** What the office adds: its reason, or the number of what it has made. */
  rest: string;
}

/** The word with which the office begins an answer, in any case. But "True North Hotel" is none: it says so in capitals, or alone. */
export function verdictOf(reply: string): Verdict {
  const [, said = '', after = ''] = /^\s*(TRUE|FALSE|ERROR|LOCKED)[\s:.,;-]*(.*)$/is.exec(reply) ?? [];
  const [word, rest] = [said.toUpperCase() as Verdict['word'], after.trimEnd()];
  const isProse = word === 'TRUE' && said !== word && /\s/.test(rest);
  return isProse ? { word: '', rest: '' } : { word, rest };
}
