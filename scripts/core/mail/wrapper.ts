import type { FileSummary } from '#records/files/file';
import type { MessageWrapper as ChatRequest } from '#records/messages/chat';
import { getSetting } from '#session/codes';

/** A message that the app sends, or that the user reads or writes. */
export interface MessageWrapper extends Omit<ChatRequest, 'bypass'> {
  /**
   * The row ID of the stored message that is read, answered, saved or deleted. For a new message, the row ID of the job
   * or contact that it is about.
   */
  tableId?: number | string;
  /** The address of the job for which a new message is, such as "Origin". */
  ref?: string;
  /** The row IDs of the attached files. Their names are in `attachments`. */
  attachids?: readonly (number | string)[];
  isHtml?: boolean;
  /** The message is about no job. Otherwise, a message that names no job belongs to the current one. */
  isWithoutJob?: boolean;
  /** If false, the message is sent at once, and not opened first. */
  modal?: boolean;
  /** The text that the user reads when the e-mail is sent. */
  alert?: string;
  /** The row ID of the report with the user's feedback about the app, which is deleted after sending. */
  feedback?: number;
}

/** What has happened to a message. "handedOver" means that a program of the device has it, where the user sends it. */
export type MailResult =
  | { status: 'sent' | 'handedOver' | 'opened' | 'cancelled' | 'noRecipient'; error?: undefined }
  | { status: 'failed'; error: string };

export const failedResult = (error: string): MailResult => ({ status: 'failed', error });

/** Whether the server, or another app of the device, has the message. */
export const hasLeftApp = ({ status }: MailResult): boolean => status === 'sent' || status === 'handedOver';

export const wrapper = (given?: MessageWrapper): MessageWrapper => ({
  isHtml: false,
  modal: getSetting('EmailModal').value !== 'No',
  ...given,
});

export const attachmentName = ({ fifilename = '', fiencoding = '' }: { fifilename?: string; fiencoding?: string }) =>
  `${fifilename}.${(fiencoding.split('/')[1] ?? '').replace('jpeg', 'jpg')}`;

export const attachmentFields = (files: readonly Pick<FileSummary, 'tableID' | 'fifilename' | 'fiencoding'>[]) => ({
  attachids: files.map(({ tableID }) => tableID),
  attachments: files.map(attachmentName).join(','),
});

export function contentKeyOf(request: MessageWrapper): string {
  const { type, from, to, cc, bcc, mobile, subject, message, number, rpidnumber, ddid, attachids } = request;
  return JSON.stringify([type, from, to, cc, bcc, mobile, subject, message, number, rpidnumber, ddid, attachids]);
}

declare module '#session/bb' {
  interface BlackboardValues {
    /** The message with which the page for messages opens. */
    messageWrapper: MessageWrapper;
  }
}
