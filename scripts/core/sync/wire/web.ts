import { signal } from '@preact/signals-core';
import { database } from '#database/database';
import { HttpError, http } from '#device/http';
import { network } from '#device/network';
import { encoding } from '#libs/scrambler';
import { config } from '#session/config';
import { startTrackEvent, stopTrackEvent, trackEvent } from '#session/telemetry';
import type { SyncRequest } from './request';

/** A large reply may come over a slow network. */
export const REQUEST_TIMEOUT = 700_000;

const EVENT = 'Tavu-HTTP-Request';

/** The office, or whatever answered in its place, did not say that all went well. */
export class StatusError extends Error {
  override readonly name = 'StatusError';
  readonly status: number;
  constructor(status: number) {
    super(`the office answered with status ${status}`);
    this.status = status;
  }
}

/** The address holds the password, scrambled: it must never be logged. */
const withoutQuery = (url: string): string => url.split('?')[0] ?? '';

const under = new Set<AbortController>();
const isWaiting = signal(false);

// Nobody tells a request that the network has gone: it would wait for an answer as long as it may.
network.state.subscribe(({ connected }) => {
  if (!connected) for (const abort of under) abort.abort(new HttpError('unreachable'));
});

const LOOK_AT_CLOCK = 2000;

/**
 * In a pocket all timers stand still, so the clock says when a request's time has passed. What has been answered meanwhile
 * comes in first: only the second look ends a request.
 */
function endByClock(abort: AbortController, timeout: number): ReturnType<typeof setInterval> {
  const end = Date.now() + timeout;
  let isOver = false;
  return setInterval(() => {
    if (isOver) abort.abort(new HttpError('timeout'));
    isOver = Date.now() > end;
  }, LOOK_AT_CLOCK);
}

async function request(url: string, timeout: number, body?: string | Blob, signal?: AbortSignal): Promise<string> {
  const abort = new AbortController();
  const signals = signal ? [abort.signal, signal] : [abort.signal];
  under.add(abort);
  isWaiting.value = true;
  const looks = endByClock(abort, timeout);
  try {
    const contentType = body === undefined ? undefined : 'application/xml';
    const reply = await http.send({ url, body, contentType, timeout, signals, isClockSource: true });
    if (!reply.ok) throw new StatusError(reply.status);
    return reply.text;
  } finally {
    clearInterval(looks);
    under.delete(abort);
    isWaiting.value = under.size > 0;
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

/** The way to the connection service. */
export const web = {
  address: (): string => `${config.serviceUrl || location.origin}/vantrelle.aspx`,

  getSyncURL({ process, company, username, password, rpidnumber, type }: SyncRequest): string {
    const plain = (value = '') => encoding.webEncode(value.toLowerCase(), false, http.serverTime());
    const secret = (value = '') => encoding.webEncode(value, true, http.serverTime());
    const query = [
      `p=${plain(process)}`,
      `c=${plain(company)}`,
      `a=${secret(username)}`,
      `b=${secret(password)}`,
      `s=${plain(rpidnumber)}`,
      'w1=Tavu',
      ...(type === 'validateuser' ? ['w2=validateuser'] : []),
    ];
    return `${config.serviceUrl}/vantrelle.aspx?${query.join('&')}`;
  },

  /** Answers the text of the reply. Rejects when there is none, or when its status is that of a failure. */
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

  /** Also reads files that ship with the app. */
  get: (url: string, timeout = REQUEST_TIMEOUT): Promise<string> => request(url, timeout),

  /** Read inside an `effect`, it follows. */
  hasPendingRequests: () => isWaiting.value,

  /** Ends every request under way. */
  cancel(): void {
    for (const abort of under) abort.abort();
  },
};
