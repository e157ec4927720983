import type { FileSummary } from '#records/files/file';
import type { MessageWrapper as ChatRequest } from '#records/messages/chat';
import { getSetting } from '#session/codes';

/** A message to be sent, written or read. */
export interface MessageWrapper extends Omit<ChatRequest, 'bypass'> {
  /** The stored message to read, answer, keep or delete; of a new one, the job or contact that it is about. */
  tableId?: number | string;
  /** Which of a job's addresses a new message is for. */
  ref?: string;
  /** Row ids of the files that go along; `attachments` has their names. */
  attachids?: readonly (number | string)[];
  isHtml?: boolean;
  /** It is about no job, whichever one is current. */
  isWithoutJob?: boolean;
  /** False sends at once what would be opened for writing. */
  modal?: boolean;
  /** What the user reads when the office has taken the e-mail. */
  alert?: string;
  /** Row id of the report that it sends as feedback about the app, which is cleared once the office has it. */
  feedback?: number;
}

/** What really happened to a message. */
export type MailResult =
  | { status: 'sent' | 'handedOver' | 'opened' | 'cancelled' | 'noRecipient'; error?: undefined }
  | { status: 'failed'; error: string };

export const failedResult = (error: string): MailResult => ({ status: 'failed', error });

/** Whether the office, or the device's own program, has the message. */
export const hasLeftApp = ({ status }: MailResult): boolean => status === 'sent' || status === 'handedOver';

export const wrapper = (given?: MessageWrapper): MessageWrapper => ({
  isHtml: false,
  modal: getSetting('EmailModal').value !== 'No',
  ...given,
});

/** What a file is called in a message's `attachments`. */
export const attachmentName = ({ fifilename = '', fiencoding = '' }: { fifilename?: string; fiencoding?: string }) =>
  `${fifilename}.${(fiencoding.split('/')[1] ?? '').replace('jpeg', 'jpg')}`;

/** What a message says of the files that go along. */
export const attachmentFields = (files: readonly Pick<FileSummary, 'tableID' | 'fifilename' | 'fiencoding'>[]) => ({
  attachids: files.map(({ tableID }) => tableID),
  attachments: files.map(attachmentName).join(','),
});

/** Equal for two requests that would put the same message before the same people. */
export function contentKeyOf(request: MessageWrapper): string {
  const { type, from, to, cc, bcc, mobile, subject, message, number, rpidnumber, ddid, attachids } = request;
  return JSON.stringify([type, from, to, cc, bcc, mobile, subject, message, number, rpidnumber, ddid, attachids]);
}

declare module '#session/bb' {
  interface BlackboardValues {
    /** What the message page opens with. */
    messageWrapper: MessageWrapper;
  }
}
