import type { MessageWrapper } from '#core/mail/mail';
import type { Chat } from '#database/rows';

/** What stands in the fields of the compose screen. */
export type Draft = Record<'from' | 'to' | 'mobile' | 'cc' | 'bcc' | 'subject' | 'number' | 'message', string>;

export function draftOf(given: MessageWrapper = {}): Draft {
  const { from, to, mobile, cc, bcc, subject, number, message } = given;
  const fields = Object.entries({ from, to, mobile, cc, bcc, subject, number, message });
  return Object.fromEntries(fields.map(([name, text]) => [name, text ?? ''])) as Draft;
}

const marked = (mark: string, subject: string): string => (subject.startsWith(mark) ? subject : `${mark} ${subject}`);

type Stored = Pick<Chat, 'chtype' | 'chfolder' | 'chfrom' | 'chto' | 'chmobile' | 'chsubject' | 'chmessage'>;

const isNumber = (text: string): boolean => /\d{5}/.test(text.replaceAll(' ', ''));

/** The fields with which a stored message is read, answered or passed on. */
export function draftFrom(stored: Stored, action = ''): Draft {
  const { chtype, chfolder, chfrom, chto, chmobile, chsubject, chmessage } = stored;
  if (action === 'Read')
    return draftOf({ from: chfrom, to: chto, mobile: chmobile, subject: chsubject, message: chmessage });
  const message = `\n\n\n\n${'_'.repeat(29)}\n\n${chmessage}`;
  if (action === 'Forward') return draftOf({ subject: marked('Fw:', chsubject), message });
  if (action !== 'Reply' && action !== 'Reply All') return draftOf();
  // Who answers what he has sent himself has more to say to the same people.
  const isOwn = chfolder === 'sent';
  const other = chtype === 'SMS' ? { mobile: [chfrom, chmobile].find(isNumber) } : { to: (!isOwn && chfrom) || chto };
  return draftOf({ ...other, subject: marked('Re:', chsubject), message });
}

const blankTexts = {
  mobile: 'Mobile Number cannot be Blank',
  to: 'To cannot be Blank',
  subject: 'Subject cannot be Blank',
  message: 'Message cannot be Blank',
};

/** What keeps a draft from being sent, by field. */
export function problemsOf(draft: Draft, type = ''): Partial<Draft> {
  const needed = type === 'SMS' ? (['mobile', 'message'] as const) : (['to', 'subject', 'message'] as const);
  return Object.fromEntries(needed.filter((name) => !draft[name].trim()).map((name) => [name, blankTexts[name]]));
}

/** Addresses and numbers stand once each, with commas between them; a paragraph begins a line of its own. */
export function withChosen(field: keyof Draft, text: string, chosen: readonly string[]): string {
  if (field === 'message') return [text, ...chosen].filter(Boolean).join('\n');
  const added = chosen.map((value) => (field === 'mobile' ? value.replaceAll(' ', '') : value));
  const pieces = [text, ...added].flatMap((list) => list.split(',')).flatMap((piece) => piece.trim() || []);
  return [...new Set(pieces)].join(',');
}
