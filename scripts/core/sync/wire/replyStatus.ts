export interface ReplyStatus {
  /** Is empty if the reply begins with something else: with rows, or because it doesn't come from the office. */
  keyword: '' | 'TRUE' | 'FALSE' | 'ERROR' | 'LOCKED';
  /** The text after the keyword: the reason for a refusal, or the number of a record that the office has created. */
  details: string;
}

/**
 * Splits a reply of the office such as "FALSE Job R1 was not found." into its keyword and the details. The login page
 * of a hotel's Wi-Fi may reply "True North Hotel: please log in" instead. Therefore "True" counts only if it is written
 * in capitals or isn't followed by a sentence.
 */
export function parseReplyStatus(reply: string): ReplyStatus {
  const [, writtenKeyword = '', rest = ''] = /^\s*(TRUE|FALSE|ERROR|LOCKED)[\s:.,;-]*(.*)$/is.exec(reply) ?? [];
  const keyword = writtenKeyword.toUpperCase() as ReplyStatus['keyword'];
  const details = rest.trimEnd();
  const isSentence = keyword === 'TRUE' && writtenKeyword !== keyword && /\s/.test(details);
  return isSentence ? { keyword: '', details: '' } : { keyword, details };
}
