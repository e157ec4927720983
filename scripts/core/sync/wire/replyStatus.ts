export interface ReplyStatus {
  /**
   * "ERROR" means that the server can't reach its database, and "LOCKED" that it can't check a login at the moment. Is
   * empty if the reply begins with something else: with rows, or because it doesn't come from the server.
   */
  keyword: '' | 'TRUE' | 'FALSE' | 'ERROR' | 'LOCKED';
  /** The text after the keyword: the reason for a refusal, or the number of a row that the server has created. */
  details: string;
}

/**
 * The login page of a hotel's Wi-Fi may reply "True North Hotel: please log in" instead of the server. So "True" isn't
 * a keyword if it is followed by a sentence, unless it is written in capitals.
 */
export function parseReplyStatus(reply: string): ReplyStatus {
  const [, writtenKeyword = '', rest = ''] = /^\s*(TRUE|FALSE|ERROR|LOCKED)[\s:.,;-]*(.*)$/is.exec(reply) ?? [];
  const keyword = writtenKeyword.toUpperCase() as ReplyStatus['keyword'];
  const details = rest.trimEnd();
  const isWrittenInCapitals = writtenKeyword === keyword;
  const isOrdinarySentence = keyword === 'TRUE' && !isWrittenInCapitals && /\s/.test(details);
  return isOrdinarySentence ? { keyword: '', details: '' } : { keyword, details };
}
