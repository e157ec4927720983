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

function openLink(href: string): void {
  const link = Object.assign(document.createElement('a'), { href });
  document.body.append(link);
  link.click();
  link.remove();
}

/** The scripts of the markup don't run and its pictures aren't loaded, because it is only parsed. */
export function markupToText(markup: string): string {
  const markupWithLineBreaks = markup.replace(/<br\s*\/?>|<\/(?:p|div|li|tr|h\d)>/gi, '\n');
  const { body } = new DOMParser().parseFromString(markupWithLineBreaks, 'text/html');
  for (const invisibleElement of body.querySelectorAll('script, style')) invisibleElement.remove();
  return body.textContent.trim();
}

const toFile = ({ name, type, base64 }: EmailAttachment): File => new File([base64ToBytes(base64)], name, { type });

async function share(title: string | undefined, text: string | undefined, files: EmailAttachment[]) {
  const data = { title, text, files: files.map(toFile) };
  if (!navigator.canShare?.(data)) return false;
  try {
    await navigator.share(data);
    return true;
  } catch (error) {
    const isCancelled = error instanceof DOMException && error.name === 'AbortError';
    if (isCancelled) return undefined;
    throw error;
  }
}

/** The apps of the device don't report whether the user has really sent the message or made the call. */
export const contact = {
  /** Returns false if the device can't open the e-mail with its files, and undefined if the user cancels. */
  async email({ files, ...fields }: Email): Promise<boolean | undefined> {
    if (Capacitor.isPluginAvailable('EmailComposer')) {
      await composer.open({ ...fields, attachments: files.map(({ name, base64 }) => `base64:${name}//${base64}`) });
      return true;
    }
    const body = fields.isHtml ? markupToText(fields.body ?? '') : fields.body;
    // A link to the mail program can't contain files.
    if (files.length) return share(fields.subject, body, files);
    openLink(mailLink({ ...fields, body }));
    return true;
  },

  text: (mobile: string, text: string): void => openLink(smsLink(mobile, text)),
  call: (mobile: string): void => openLink(phoneLink(mobile)),
};
