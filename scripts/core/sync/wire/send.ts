import { parse } from '#database/map/parse';
import { http } from '#device/http';
import { translate } from '#session/language/translation';
import { plainStrings } from '#values/text/strings';
import { parseReplyStatus } from './replyStatus';
import { type SyncRequest, wrapper } from './request';
import { StatusError, web } from './web';

/**
 * The office can't read what was scrambled for another day. A device whose date is wrong learns the right one from the
 * answer, and asks once more.
 */
async function understood(request: SyncRequest, go: (url: string) => Promise<string>): Promise<string> {
  const today = () => http.serverTime().getUTCDate();
  const day = today();
  const reply = await go(web.getSyncURL(request));
  return parseReplyStatus(reply).keyword === 'FALSE' && today() !== day ? go(web.getSyncURL(request)) : reply;
}

/** What the web server finds too large never gets to the office. It counts as refused there: to send it again would not help. */
function asRefusal(error: unknown): string {
  if (!(error instanceof StatusError && error.status === 413)) throw error;
  return `FALSE ${translate("It is too large for the office's web server.")}`;
}

/** Posts a message to the office. */
export const postToOffice = (
  request: SyncRequest,
  body: string | Blob,
  timeout?: number,
  signal?: AbortSignal,
): Promise<string> => understood(request, (url) => web.post(url, body, timeout, signal)).catch(asRefusal);

/** Asks the office what needs no message. */
export const getFromOffice = (request: SyncRequest, timeout?: number): Promise<string> =>
  understood(request, (url) => web.get(url, timeout));

/** Posts a message of the caller's own and answers the text of the reply. */
export const send = (xml: string, request = wrapper({ process: 'setsync' }), timeout?: number): Promise<string> =>
  postToOffice(request, plainStrings.filterString(xml), timeout);

/** Nobody should wait long to hear that there is no answer. */
const CONNECT_TIME = 10_000;

/** Asks whether the office's database answers: it says "TRUE". Rejects when nobody does. */
export const pingOffice = (): Promise<string> =>
  send(parse.create({}, { User: '', Jobs: { Type: 'Connect' } }), undefined, CONNECT_TIME);
