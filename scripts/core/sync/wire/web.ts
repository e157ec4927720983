import { signal } from '@preact/signals-core';
import { database } from '#database/database';
import { HttpError, http } from '#device/http';
import { network } from '#device/network';
import { encoding } from '#libs/scrambler';
import { config } from '#session/config';
import { startTrackEvent, stopTrackEvent, trackEvent } from '#session/telemetry';
import type { SyncRequest } from './request';

/** In milliseconds. The timeout is long, because a large reply may come over a slow network. */
export const REQUEST_TIMEOUT = 700_000;

const EVENT = 'Tavu-HTTP-Request';

export class HttpStatusError extends Error {
  override readonly name = 'StatusError';
  readonly status: number;
  constructor(status: number) {
    super(`the office answered with status ${status}`);
    this.status = status;
  }
}

/** The parameters contain the password, and must never be logged. */
const withoutQuery = (url: string): string => url.split('?')[0] ?? '';

const pendingRequests = new Set<AbortController>();
const hasPending = signal(false);

// The browser doesn't end a request when the network is lost. The request would be pending until its timeout, 12
// minutes later.
network.state.subscribe(({ connected }) => {
  if (!connected) for (const pendingRequest of pendingRequests) pendingRequest.abort(new HttpError('unreachable'));
});

const TIMEOUT_CHECK_INTERVAL = 2000;

/**
 * Timers stop while a phone sleeps, so this compares the clock time every two seconds. A reply may have arrived during
 * the sleep. So the request is only aborted at the next check, which gives the app time to read the reply.
 */
function abortAfterTimeout(abortController: AbortController, timeout: number): ReturnType<typeof setInterval> {
  const endTime = Date.now() + timeout;
  let wasOverdueAtLastCheck = false;
  return setInterval(() => {
    if (wasOverdueAtLastCheck) abortController.abort(new HttpError('timeout'));
    wasOverdueAtLastCheck = Date.now() > endTime;
  }, TIMEOUT_CHECK_INTERVAL);
}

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

export const web = {
  address: (): string => `${config.serviceUrl || location.origin}/vantrelle.aspx`,

  getSyncURL({ process, company, username, password, rpidnumber: jobNumber, type }: SyncRequest): string {
    // Names and passwords may have special characters, so they need base64 (the second argument).
    const encode = (value = '') => encoding.webEncode(value.toLowerCase(), false, http.serverTime());
    const encodeLogin = (value = '') => encoding.webEncode(value, true, http.serverTime());
    // The server defines these short names.
    const query = [
      `p=${encode(process)}`,
      `c=${encode(company)}`,
      `a=${encodeLogin(username)}`,
      `b=${encodeLogin(password)}`,
      `s=${encode(jobNumber)}`,
      'w1=Tavu',
      ...(type === 'validateuser' ? ['w2=validateuser'] : []),
    ];
    return `${config.serviceUrl}/vantrelle.aspx?${query.join('&')}`;
  },

  /** Rejects if there is no reply, or if it has an error status. */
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

  get: (url: string, timeout = REQUEST_TIMEOUT): Promise<string> => request(url, timeout),

  /** An `effect` that calls this function runs again when the result changes. */
  hasPendingRequests: () => hasPending.value,

  cancel(): void {
    for (const pendingRequest of pendingRequests) pendingRequest.abort();
  },
};
