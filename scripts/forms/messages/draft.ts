import type { MessageWrapper } from '#core/mail/mail';
import type { Chat } from '#database/rows';
import { splitAddresses } from '#device/apps/contactLinks';
import { translate } from '#session/language/translation';

/** What stands in the fields of the compose screen. */
export type MessageDraft = Record<'from' | 'to' | 'mobile' | 'cc' | 'bcc' | 'subject' | 'number' | 'message', string>;

export function draftFromRequest(given: MessageWrapper = {}): MessageDraft {
  const { from, to, mobile, cc, bcc, subject, number, message } = given;
  const fields = Object.entries({ from, to, mobile, cc, bcc, subject, number, message });
  return Object.fromEntries(fields.map(([name, text]) => [name, text ?? ''])) as MessageDraft;
}

/** It parts the user's own words from those that he answers or passes on. */
const QUOTE = `\n\n\n\n${'_'.repeat(29)}\n\n`;

const marked = (mark: string, subject: string): string => (subject.startsWith(mark) ? subject : `${mark} ${subject}`);

type Stored = Pick<Chat, 'chtype' | 'chfolder' | 'chfrom' | 'chto' | 'chmobile' | 'chsubject' | 'chmessage'>;

/** Everybody groups the digits in his own way. */
const isNumber = (text: string): boolean => /\d([^\d\p{L}]*\d){4}/u.test(text);

/** The fields with which a stored message is read, answered or passed on. */
export function draftFromMessage(stored: Stored, action = ''): MessageDraft {
  const { chtype, chfolder, chfrom, chto, chmobile, chsubject, chmessage } = stored;
  if (action === 'Read')
    return draftFromRequest({ from: chfrom, to: chto, mobile: chmobile, subject: chsubject, message: chmessage });
  const message = QUOTE + chmessage;
  if (action === 'Forward') return draftFromRequest({ subject: marked('Fw:', chsubject), message });
  if (action !== 'Reply' && action !== 'Reply All') return draftFromRequest();
  // Who answers what he has sent himself has more to say to the same people.
  const isOwn = chfolder === 'sent';
  const other = chtype === 'SMS' ? { mobile: [chfrom, chmobile].find(isNumber) } : { to: (!isOwn && chfrom) || chto };
  return draftFromRequest({ ...other, subject: marked('Re:', chsubject), message });
}

const blankTexts = {
  mobile: 'Mobile Number cannot be Blank',
  to: 'To cannot be Blank',
  subject: 'Subject cannot be Blank',
  message: 'Message cannot be Blank',
};

const isAddress = (text: string): boolean => /^([^<>]*<)?[^\s@<>]+@[^\s@<>]+\.[^\s@<>]+>?$/.test(text);

/** Colleagues are reached by exactly their codes, whoever types "kb". The office may know desks that are on no list. */
export const normalizeStaffCodes = (to: string, staff: readonly string[]): string =>
  splitAddresses(to)
    .map((name) => staff.find((code) => code.toLowerCase() === name.toLowerCase()) ?? name)
    .join(',');

/** What nobody can be reached by would count as sent all the same. */
function unreachable(draft: MessageDraft, type: string): Partial<MessageDraft> {
  const wrong = (
    name: keyof MessageDraft,
    text: string,
    isRight: (piece: string) => unknown,
  ): Partial<MessageDraft> => {
    const pieces = splitAddresses(draft[name]).filter((piece) => !isRight(piece));
    return pieces.length ? { [name]: translate(text, pieces.join(', ')) } : {};
  };
  if (type === 'SMS') return wrong('mobile', 'This is not a telephone number: %1', isNumber);
  if (type !== 'Email') return {};
  const lists = (['to', 'cc', 'bcc'] as const).map((name) =>
    wrong(name, 'This is not an e-mail address: %1', isAddress),
  );
  return Object.assign({}, ...lists);
}

/** What keeps a draft from being sent, by field. */
export function draftErrors(draft: MessageDraft, type = ''): Partial<MessageDraft> {
  const needed = type === 'SMS' ? (['mobile', 'message'] as const) : (['to', 'subject', 'message'] as const);
  const blank = needed.filter((name) => !draft[name].trim()).map((name) => [name, blankTexts[name]]);
  return { ...unreachable(draft, type), ...Object.fromEntries(blank) };
}

/** A paragraph begins a line of its own, above what is answered. */
function withParagraphs(text: string, chosen: readonly string[]): string {
  const end = text.indexOf(QUOTE);
  const [own, quoted] = end < 0 ? [text, ''] : [text.slice(0, end), text.slice(end)];
  return [own, ...chosen].filter(Boolean).join('\n') + quoted;
}

/** Addresses and numbers stand once each, with commas between them. */
export function insertIntoField(field: keyof MessageDraft, text: string, chosen: readonly string[]): string {
  if (field === 'message') return withParagraphs(text, chosen);
  const added = chosen.map((value) => (field === 'mobile' ? value.replaceAll(' ', '') : value));
  return [...new Set([text, ...added].flatMap(splitAddresses))].join(',');
}
