import { Capacitor, registerPlugin } from '@capacitor/core';
import { base64ToBytes } from '#values/text/base64';
import { type EmailFields, mailLink, phoneLink, smsLink } from './contactLinks';

export interface EmailAttachment {
  name: string;
  type: string;
  base64: string;
}

export interface Email extends EmailFields {
  isHtml?: boolean;
  files: EmailAttachment[];
}

interface EmailComposer {
  open(email: Omit<Email, 'files'> & { attachments: string[] }): Promise<void>;
}

const composer = registerPlugin<EmailComposer>('EmailComposer');

function follow(href: string): void {
  const link = Object.assign(document.createElement('a'), { href });
  document.body.append(link);
  link.click();
  link.remove();
}

/** A parsed document is inert: nothing in it loads or runs. */
export function markupToText(markup: string): string {
  const broken = markup.replace(/<br\s*\/?>|<\/(?:p|div|li|tr|h\d)>/gi, '\n');
  const { body } = new DOMParser().parseFromString(broken, 'text/html');
  for (const unseen of body.querySelectorAll('script, style')) unseen.remove();
  return body.textContent.trim();
}

const fileOf = ({ name, type, base64 }: EmailAttachment): File => new File([base64ToBytes(base64)], name, { type });

/** A link can't carry files. The share sheet can, but leaves the choice of the recipient to the user. */
async function share(title: string | undefined, text: string | undefined, files: EmailAttachment[]) {
  const data = { title, text, files: files.map(fileOf) };
  if (!navigator.canShare?.(data)) return false;
  try {
    await navigator.share(data);
    return true;
  } catch (error) {
    if (error instanceof DOMException && error.name === 'AbortError') return undefined;
    throw error;
  }
}

/** The device's own mail program, text messages and telephone. What the user does there is not known here. */
export const contact = {
  /** Answers false when the device has nothing that takes this e-mail whole, and nothing when the user backs out. */
  async email({ files, ...letter }: Email): Promise<boolean | undefined> {
    if (Capacitor.isPluginAvailable('EmailComposer')) {
      await composer.open({ ...letter, attachments: files.map(({ name, base64 }) => `base64:${name}//${base64}`) });
      return true;
    }
    const body = letter.isHtml ? markupToText(letter.body ?? '') : letter.body;
    if (files.length) return share(letter.subject, body, files);
    follow(mailLink({ ...letter, body }));
    return true;
  },

  text: (mobile: string, text: string): void => follow(smsLink(mobile, text)),
  call: (mobile: string): void => follow(phoneLink(mobile)),
};
