import { parse } from '#database/map/parse';
import { http } from '#device/http';
import { translate } from '#session/language/translation';
import { plainStrings } from '#values/text/strings';
import { parseReplyStatus } from './replyStatus';
import { type SyncRequest, wrapper } from './request';
import { HttpStatusError, web } from './web';

/**
 * The URL parameters are encoded with today's date as the key, so the server refuses the request if the device has a
 * wrong date. From the reply, the app learns the server's date, and sends the request once more.
 */
async function sendWithServerDate(request: SyncRequest, sendTo: (url: string) => Promise<string>): Promise<string> {
  const getEstimatedServerDay = () => http.serverTime().getUTCDate();
  const assumedDay = getEstimatedServerDay();
  const reply = await sendTo(web.getSyncURL(request));
  const isRefused = parseReplyStatus(reply).keyword === 'FALSE';
  const wasDateWrong = getEstimatedServerDay() !== assumedDay;
  return isRefused && wasDateWrong ? sendTo(web.getSyncURL(request)) : reply;
}

/** Without a refusal, the app would send a request that is too large again and again. */
function convertSizeErrorToRefusal(error: unknown): string {
  const isTooLarge = error instanceof HttpStatusError && error.status === 413;
  if (!isTooLarge) throw error;
  return `FALSE ${translate("It is too large for the office's web server.")}`;
}

export const postToServer = (
  request: SyncRequest,
  body: string | Blob,
  timeout?: number,
  signal?: AbortSignal,
): Promise<string> =>
  sendWithServerDate(request, (url) => web.post(url, body, timeout, signal)).catch(convertSizeErrorToRefusal);

export const getFromServer = (request: SyncRequest, timeout?: number): Promise<string> =>
  sendWithServerDate(request, (url) => web.get(url, timeout));

export const send = (xml: string, request = wrapper({ process: 'setsync' }), timeout?: number): Promise<string> =>
  postToServer(request, plainStrings.filterString(xml), timeout);

/** In milliseconds. The timeout is short, because the user waits for the result of the test. */
const PING_TIMEOUT = 10_000;

/** Tests the connection to the server's database, which replies "TRUE". Rejects if there is no reply. */
export const pingServer = (): Promise<string> =>
  send(parse.create({}, { User: '', Jobs: { Type: 'Connect' } }), undefined, PING_TIMEOUT);
