import { parse } from '#database/map/parse';
import { http } from '#device/http';
import { translate } from '#session/language/translation';
import { plainStrings } from '#values/text/strings';
import { parseReplyStatus } from './replyStatus';
import { type SyncRequest, wrapper } from './request';
import { HttpStatusError, web } from './web';

/**
 * Sends a request, and once more if the office couldn't read it because the device has a wrong date. The parameters in
 * the address are scrambled with the date of the day. Every reply tells the device the office's date, so the second
 * address is right. `sendTo` sends the request to an address and returns the reply.
 */
async function sendWithOfficeDate(request: SyncRequest, sendTo: (url: string) => Promise<string>): Promise<string> {
  const getOfficeDay = () => http.serverTime().getUTCDate();
  const assumedDay = getOfficeDay();
  const reply = await sendTo(web.getSyncURL(request));
  return parseReplyStatus(reply).keyword === 'FALSE' && getOfficeDay() !== assumedDay
    ? sendTo(web.getSyncURL(request))
    : reply;
}

/**
 * Returns a refusal, like one of the office, if the request was too large for the office's web server (status 413).
 * To send it again wouldn't help. Any other error is thrown again.
 */
function convertSizeErrorToRefusal(error: unknown): string {
  if (!(error instanceof HttpStatusError && error.status === 413)) throw error;
  return `FALSE ${translate("It is too large for the office's web server.")}`;
}

/** Posts a request with a body to the office and returns the text of the reply. */
export const postToServer = (
  request: SyncRequest,
  body: string | Blob,
  timeout?: number,
  signal?: AbortSignal,
): Promise<string> =>
  sendWithOfficeDate(request, (url) => web.post(url, body, timeout, signal)).catch(convertSizeErrorToRefusal);

/** Sends a request without a body to the office and returns the text of the reply. */
export const getFromServer = (request: SyncRequest, timeout?: number): Promise<string> =>
  sendWithOfficeDate(request, (url) => web.get(url, timeout));

/** Posts XML that the caller has written to the office and returns the text of the reply. */
export const send = (xml: string, request = wrapper({ process: 'setsync' }), timeout?: number): Promise<string> =>
  postToServer(request, plainStrings.filterString(xml), timeout);

/** In milliseconds. It is short, because the user waits for the result of the test. */
const PING_TIMEOUT = 10_000;

/** Tests whether the office's database replies: it returns "TRUE". Rejects if there is no reply. */
export const pingServer = (): Promise<string> =>
  send(parse.create({}, { User: '', Jobs: { Type: 'Connect' } }), undefined, PING_TIMEOUT);
