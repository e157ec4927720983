export interface Verdict {
  /** "" when the answer begins otherwise: with rows, or it is not the office's. */
  word: '' | 'TRUE' | 'FALSE' | 'ERROR' | 'LOCKED';
  /** What the office adds: its reason, or the number of what it has made. */
  rest: string;
}

/** "TRUE" as offices write it. "True North Hotel" is none: what is no more than a word goes on in no other words. */
const isYes = (text: string): boolean => /^\s*(TRUE|[Tt]rue(?!\s*[A-Za-z]))/.test(text);

/**
 * The word with which the office begins an answer. Offices write it in any case, and with blanks and line ends around it:
 * whoever asks them reads it here. A service that answers in JSON has it in quotation marks.
 */
export function verdictOf(reply: string): Verdict {
  const text = reply.replace(/^\s*"(.*)"\s*$/s, '$1');
  const [, word = '', rest = ''] = /^\s*(TRUE|FALSE|ERROR|LOCKED)[\s:.,;-]*(.*)$/is.exec(text) ?? [];
  if (/^true$/i.test(word) && !isYes(text)) return { word: '', rest: '' };
  return { word: word.toUpperCase() as Verdict['word'], rest: rest.trimEnd() };
}
