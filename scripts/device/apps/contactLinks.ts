/*
 * Creates links that open the device's apps for e-mails, text messages and calls. Addresses and texts are escaped, so
 * that they can't add anything to a link, such as another recipient.
 */

export interface EmailFields {
  /** One or more addresses, separated by commas or semicolons. */
  to?: string;
  cc?: string;
  bcc?: string;
  subject?: string;
  body?: string;
}

export const splitAddresses = (list = ''): string[] => list.split(/[,;]/).flatMap((part) => part.trim() || []);

/** If a text was cut off in the middle of an emoji, the remaining half is replaced, because it can't be escaped. */
const escapeText = (text: string): string => encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\uFFFD'));

/** Removes line breaks, because a mail program could read the text after them as another field. */
const escapeLine = (text = ''): string => escapeText(text.replace(/[\r\n]+/g, ' '));

const escapeAddresses = (list?: string): string =>
  splitAddresses(list)
    .map((address) => escapeLine(address).replaceAll('%40', '@'))
    .join(',');

/** "+44 (0)20 7946-0000" becomes "+442079460000", because the "(0)" is only dialled within the country. */
const toLinkNumber = (number: string): string =>
  number
    .replace(/^(\+[\d\s]+)\(0\)/, '$1')
    .replace(/[^\d+*#]/g, '')
    .replaceAll('#', '%23');

const toLinkNumbers = (list: string): string[] => splitAddresses(list).flatMap((number) => toLinkNumber(number) || []);

export function mailLink({ to, cc, bcc, subject, body = '' }: EmailFields): string {
  const fields = {
    cc: escapeAddresses(cc),
    bcc: escapeAddresses(bcc),
    subject: escapeLine(subject),
    body: escapeText(body.replace(/\r?\n/g, '\r\n')),
  };
  const query = Object.entries(fields).flatMap(([name, value]) => (value ? `${name}=${value}` : []));
  return `mailto:${escapeAddresses(to)}${query.length ? `?${query.join('&')}` : ''}`;
}

export const smsLink = (mobile: string, text: string): string =>
  `sms:${toLinkNumbers(mobile).join(',')}${text && `?body=${escapeText(text)}`}`;

/** If there are several numbers, the link calls the first one. */
export const phoneLink = (mobile: string): string => `tel:${toLinkNumbers(mobile)[0] ?? ''}`;
