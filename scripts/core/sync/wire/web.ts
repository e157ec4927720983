import { signal } from '@preact/signals-core';
import { database } from '#database/database';
import { HttpError, http } from '#device/http';
import { network } from '#device/network';
import { encoding } from '#libs/scrambler';
import { config } from '#session/config';
import { startTrackEvent, stopTrackEvent, trackEvent } from '#session/telemetry';
import type { SyncRequest } from './request';

/** In milliseconds. It is long, because a large reply may come over a slow network. */
export const REQUEST_TIMEOUT = 700_000;

const EVENT = 'Tavu-HTTP-Request';

/** The server has replied with an HTTP status that means a failure, such as 500. */
export class HttpStatusError extends Error {
  override readonly name = 'StatusError';
  readonly status: number;
  constructor(status: number) {
    super(`the office answered with status ${status}`);
    this.status = status;
  }
}

/** Removes the parameters from an address, because they contain the password and must never be logged. */
const withoutQuery = (url: string): string => url.split('?')[0] ?? '';

/** One for each request that has no reply yet. */
const pendingRequests = new Set<AbortController>();
const hasPending = signal(false);

// The browser doesn't end a request when the network is lost. It would be pending until its timeout, 12 minutes later.
network.state.subscribe(({ connected }) => {
  if (!connected) for (const pendingRequest of pendingRequests) pendingRequest.abort(new HttpError('unreachable'));
});

const TIMEOUT_CHECK_INTERVAL = 2000;

/**
 * Aborts a request after its timeout, also if the phone has slept in the meantime. Timers stop while a phone sleeps, so
 * this compares the time of day every two seconds. A reply may have arrived while the phone slept. It is read first,
 * because the request is only aborted at the next check after the one that has found it too old. Returns the timer.
 */
function abortAfterTimeout(abortController: AbortController, timeout: number): ReturnType<typeof setInterval> {
  const endTime = Date.now() + timeout;
  let isTooOld = false;
  return setInterval(() => {
    if (isTooOld) abortController.abort(new HttpError('timeout'));
    isTooOld = Date.now() > endTime;
  }, TIMEOUT_CHECK_INTERVAL);
}

/**
 * Sends a request to the office and returns the text of the reply. Rejects if the timeout is over, the network is lost,
 * the signal is aborted, or the server replies with an error status.
 */
async function request(url: string, timeout: number, body?: string | Blob, signal?: AbortSignal): Promise<string> {
  const abortController = new AbortController();
  const signals = signal ? [abortController.signal, signal] : [abortController.signal];
  pendingRequests.add(abortController);
  hasPending.value = true;
  const timeoutTimer = abortAfterTimeout(abortController, timeout);
  try {
    const contentType = body === undefined ? undefined : 'application/xml';
    const reply = await http.send({ url, body, contentType, timeout, signals, isClockSource: true });
    if (!reply.ok) throw new HttpStatusError(reply.status);
    return reply.text;
  } finally {
    clearInterval(timeoutTimer);
    pendingRequests.delete(abortController);
    hasPending.value = pendingRequests.size > 0;
  }
}

/** Writes into the log why a request has failed: it was aborted, timed out, or got no usable reply. */
function logFailure(error: unknown): void {
  const reason = error instanceof HttpError ? error.reason : '';
  if (reason === 'aborted') {
    trackEvent({ event: 'http.abort', success: true, message: 'POST aborted' });
    database.logMessage('POST aborted');
    return;
  }
  database.logMessage(reason === 'timeout' ? 'POST timed out' : 'POST error');
  database.logMessage(String(error));
}

/** Sends requests to the office's web service. */
export const web = {
  address: (): string => `${config.serviceUrl || location.origin}/vantrelle.aspx`,

  /** Returns the address of a request. The parameters are scrambled with the date of the day, as the office has it. */
  getSyncURL({ process, company, username, password, rpidnumber, type }: SyncRequest): string {
    const scramble = (value = '') => encoding.webEncode(value.toLowerCase(), false, http.serverTime());
    const scrambleLogin = (value = '') => encoding.webEncode(value, true, http.serverTime());
    const query = [
      `p=${scramble(process)}`,
      `c=${scramble(company)}`,
      `a=${scrambleLogin(username)}`,
      `b=${scrambleLogin(password)}`,
      `s=${scramble(rpidnumber)}`,
      'w1=Tavu',
      ...(type === 'validateuser' ? ['w2=validateuser'] : []),
    ];
    return `${config.serviceUrl}/vantrelle.aspx?${query.join('&')}`;
  },

  /** Returns the text of the reply. Rejects if there is no reply, or if its status means a failure. */
  async post(url: string, data: string | Blob, timeout = REQUEST_TIMEOUT, signal?: AbortSignal): Promise<string> {
    const properties = {
      method: 'POST',
      url: withoutQuery(url),
      dataLength: typeof data === 'string' ? data.length : data.size,
      vTimeOut: timeout,
    };
    trackEvent({ event: 'http.sendRequest', ...properties });
    const timestamp_UTC = startTrackEvent(EVENT);
    try {
      const text = await request(url, timeout, data, signal);
      stopTrackEvent(EVENT, { success: true, timestamp_UTC });
      return text;
    } catch (error) {
      logFailure(error);
      stopTrackEvent(EVENT, { success: false, error: String(error), timestamp_UTC });
      throw error;
    }
  },

  /** Is also used to read files that belong to the app. */
  get: (url: string, timeout = REQUEST_TIMEOUT): Promise<string> => request(url, timeout),

  /** An `effect` that calls this runs again when the first request starts, and when the last one ends. */
  hasPendingRequests: () => hasPending.value,

  /** Aborts all pending requests. */
  cancel(): void {
    for (const pendingRequest of pendingRequests) pendingRequest.abort();
  },
};
