export interface EmailFields {
  /** Addresses with commas or semicolons between them. */
  to?: string;
  cc?: string;
  bcc?: string;
  subject?: string;
  body?: string;
}

export const splitAddresses = (list = ''): string[] => list.split(/[,;]/).flatMap((part) => part.trim() || []);

/** Half of an emoji, left by a cut, can't be encoded. */
const encoded = (text: string): string => encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\uFFFD'));

/** A mail program may take what follows a line break for a header of its own. */
const oneLine = (text = ''): string => encoded(text.replace(/[\r\n]+/g, ' '));

const addresses = (list?: string): string =>
  splitAddresses(list)
    .map((address) => oneLine(address).replaceAll('%40', '@'))
    .join(',');

/** The "(0)" of an international number is left out when it is dialled. */
const dialled = (number: string): string =>
  number
    .replace(/^(\+[\d\s]+)\(0\)/, '$1')
    .replace(/[^\d+*#]/g, '')
    .replaceAll('#', '%23');

const numbers = (list: string): string[] => splitAddresses(list).flatMap((number) => dialled(number) || []);

export function mailLink({ to, cc, bcc, subject, body = '' }: EmailFields): string {
  const fields = {
    cc: addresses(cc),
    bcc: addresses(bcc),
    subject: oneLine(subject),
    body: encoded(body.replace(/\r?\n/g, '\r\n')),
  };
  const query = Object.entries(fields).flatMap(([name, value]) => (value ? `${name}=${value}` : []));
  return `mailto:${addresses(to)}${query.length ? `?${query.join('&')}` : ''}`;
}

export const smsLink = (mobile: string, text: string): string =>
  `sms:${numbers(mobile).join(',')}${text && `?body=${encoded(text)}`}`;

/** Of several numbers the first is called. */
export const phoneLink = (mobile: string): string => `tel:${numbers(mobile)[0] ?? ''}`;
