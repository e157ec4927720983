import { parse } from '#database/map/parse';
import { http } from '#device/http';
import { translate } from '#session/language/translation';
import { plainStrings } from '#values/text/strings';
import { parseReplyStatus } from './replyStatus';
import { type SyncRequest, wrapper } from './request';
import { HttpStatusError, web } from './web';

/**
 * Sends a request, and repeats it once if the device had a wrong date. The URL parameters are encoded with today's date
 * as the key, so the server refuses the request if its own date is different. From the reply, the app learns the
 * server's date, so the second URL is right. `sendTo` sends the request to a URL and returns the text of the reply.
 */
async function sendWithServerDate(request: SyncRequest, sendTo: (url: string) => Promise<string>): Promise<string> {
  const getEstimatedServerDay = () => http.serverTime().getUTCDate();
  const assumedDay = getEstimatedServerDay();
  const reply = await sendTo(web.getSyncURL(request));
  const isRefused = parseReplyStatus(reply).keyword === 'FALSE';
  const wasDateWrong = getEstimatedServerDay() !== assumedDay;
  return isRefused && wasDateWrong ? sendTo(web.getSyncURL(request)) : reply;
}

/**
 * Returns the text of a refusal, like one of the server, if a request was too large for the web server (status 413).
 * Otherwise the app would send the same request again and again. Any other error is thrown as it is.
 */
function convertSizeErrorToRefusal(error: unknown): string {
  const isTooLarge = error instanceof HttpStatusError && error.status === 413;
  if (!isTooLarge) throw error;
  return `FALSE ${translate("It is too large for the office's web server.")}`;
}

/** Posts a request with a body to the server and returns the text of the reply. */
export const postToServer = (
  request: SyncRequest,
  body: string | Blob,
  timeout?: number,
  signal?: AbortSignal,
): Promise<string> =>
  sendWithServerDate(request, (url) => web.post(url, body, timeout, signal)).catch(convertSizeErrorToRefusal);

/** Sends a request without a body to the server and returns the text of the reply. */
export const getFromServer = (request: SyncRequest, timeout?: number): Promise<string> =>
  sendWithServerDate(request, (url) => web.get(url, timeout));

/**
 * Posts the given XML to the server and returns the text of the reply. By default, the request uploads data ("setsync")
 * in the name of the signed-in user, whose login is added by `wrapper`.
 */
export const send = (xml: string, request = wrapper({ process: 'setsync' }), timeout?: number): Promise<string> =>
  postToServer(request, plainStrings.filterString(xml), timeout);

/** In milliseconds. The timeout is short, because the user waits for the result of the test. */
const PING_TIMEOUT = 10_000;

/**
 * Tests the connection to the server's database, which replies "TRUE". Rejects if there is no reply. `parse.create`
 * writes the XML of the request.
 */
export const pingServer = (): Promise<string> =>
  send(parse.create({}, { User: '', Jobs: { Type: 'Connect' } }), undefined, PING_TIMEOUT);
