export interface ReplyStatus {
  /** "" when the answer begins otherwise: with rows, or it is not the office's. */
  keyword: '' | 'TRUE' | 'FALSE' | 'ERROR' | 'LOCKED';
  /** What the office adds: its reason, or the number of what it has made. */
  details: string;
}

/** The word with which the office begins an answer, in any case. But "True North Hotel" is none: it says so in capitals, or alone. */
export function parseReplyStatus(reply: string): ReplyStatus {
  const [, said = '', after = ''] = /^\s*(TRUE|FALSE|ERROR|LOCKED)[\s:.,;-]*(.*)$/is.exec(reply) ?? [];
  const [word, rest] = [said.toUpperCase() as ReplyStatus['keyword'], after.trimEnd()];
  const isProse = word === 'TRUE' && said !== word && /\s/.test(rest);
  return isProse ? { keyword: '', details: '' } : { keyword: word, details: rest };
}
