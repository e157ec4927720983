import { storage } from './storage';

type HttpReason =
  /** The server couldn't be reached: there is no network, the address is wrong, or the connection was refused. */
  'unreachable' | 'timeout' | 'aborted';

/** A request that has no complete reply. The error never contains the address or the body, which may be secret. */
export class HttpError extends Error {
  override readonly name = 'HttpError';
  readonly reason: HttpReason;
  constructor(reason: HttpReason) {
    super(`request ${reason}`);
    this.reason = reason;
  }
}

interface HttpRequest {
  url: string;
  /** With a body, the request is a POST. A large body should be a `Blob`, which doesn't block the screen. */
  body?: string | Blob;
  contentType?: string;
  /** In milliseconds. Without it, the request may take forever. */
  timeout?: number;
  /** Each of these signals can abort the request. */
  signals?: AbortSignal[];
  /** The device's clock is compared with the time of this server. */
  isClockSource?: boolean;
  /**
   * Only finds out whether the server can be reached. This also works with servers that don't let other websites read
   * their replies.
   */
  isPing?: boolean;
}

interface HttpReply {
  ok: boolean;
  status: number;
  text: string;
}

/** In milliseconds. Smaller differences between the clocks are ignored. */
const MAX_IGNORED_GAP = 2000;
/** In milliseconds. The network often corrects the device's clock a little. A larger change was made by the user. */
const MAX_CLOCK_CORRECTION = 60_000;

/** The key under which the time of the last reply is stored. */
const LAST_REPLY_KEY = 'lastAnswer';

/** How many milliseconds the device's clock is ahead of the server's. */
let clockGap = 0;
/** The result of `getStartTime` when the clocks were compared. */
let startTimeAtComparison = 0;

/**
 * Returns when the app was started, according to the device's clock. The result changes if somebody sets the clock, and
 * sometimes after the device was in standby for long.
 */
const getStartTime = (): number => Date.now() - performance.now();

function compareClocks({ headers }: Response): void {
  // Not every server lets other websites read this header.
  const serverTime = Date.parse(headers.get('date') ?? '');
  if (!serverTime) return;
  clockGap = Date.now() - serverTime;
  startTimeAtComparison = getStartTime();
  storage.set(LAST_REPLY_KEY, String(serverTime));
}

/** Returns why a request was aborted, for example because of a timeout. */
const abortErrorOf = ({ reason }: AbortSignal): HttpError =>
  reason instanceof HttpError ? reason : new HttpError('aborted');

/**
 * Returns a signal that aborts a request as soon as one of the `signals` aborts, or after the timeout. Call `release`
 * when the request has ended. `AbortSignal.any` would do the same, but is missing on older phones.
 */
function combineSignals(signals: AbortSignal[], timeout?: number): { signal: AbortSignal; release(): void } {
  const controller = new AbortController();
  const listenerController = new AbortController();
  const timer = timeout ? setTimeout(() => controller.abort(new HttpError('timeout')), timeout) : undefined;
  for (const signal of signals) {
    if (signal.aborted) controller.abort(abortErrorOf(signal));
    signal.addEventListener('abort', () => controller.abort(abortErrorOf(signal)), {
      signal: listenerController.signal,
    });
  }
  const release = () => {
    clearTimeout(timer);
    listenerController.abort();
  };
  return { signal: controller.signal, release };
}

/** Sends HTTP requests. Also measures how much the clock of the device differs from the server's clock. */
export const http = {
  /**
   * Returns how many milliseconds the device's clock is ahead of the server's, according to the last reply. Returns 0
   * if this is unknown, for example because the user has set the clock since. Such a change also moves the time at
   * which the app was started, as the clock tells it (`getStartTime`).
   */
  clockGap: (): number => (Math.abs(getStartTime() - startTimeAtComparison) < MAX_CLOCK_CORRECTION ? clockGap : 0),

  /**
   * Returns the server's time for a time of the device's clock, by default for now. The server only sends whole
   * seconds, so a small difference may just come from rounding and is ignored.
   */
  serverTime: (deviceTime = Date.now()): Date => {
    const gap = http.clockGap();
    return new Date(deviceTime - (Math.abs(gap) < MAX_IGNORED_GAP ? 0 : gap));
  },

  /** Returns the server's time in its last reply, even if the app was restarted since. */
  lastReplyTime: (): number => Number(storage.get(LAST_REPLY_KEY)),

  /** Sends a request and returns the whole reply as text, whatever its content type is. */
  async send({
    url,
    body,
    contentType,
    timeout,
    signals = [],
    isClockSource,
    isPing,
  }: HttpRequest): Promise<HttpReply> {
    const { signal, release } = combineSignals(signals, timeout);
    try {
      const reply = await fetch(url, {
        method: body === undefined ? 'GET' : 'POST',
        body,
        headers: contentType ? { 'Content-type': contentType } : undefined,
        signal,
        cache: 'no-store',
        mode: isPing ? 'no-cors' : 'cors',
      });
      if (isClockSource) compareClocks(reply);
      // Don't use `reply.text()`, because it blocks the screen while it decodes a large reply.
      const text = new TextDecoder().decode(await reply.arrayBuffer());
      return { ok: reply.ok, status: reply.status, text };
    } catch {
      throw signal.aborted ? abortErrorOf(signal) : new HttpError('unreachable');
    } finally {
      release();
    }
  },
};
