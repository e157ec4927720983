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
  signals?: AbortSignal[];
  /** The device's clock is compared with the time of this server. */
  isClockSource?: boolean;
  /** Only finds out whether the server can be reached, even if it doesn't let other websites read its replies. */
  isPing?: boolean;
}

interface HttpReply {
  ok: boolean;
  status: number;
  text: string;
}

/** In milliseconds. The server only sends whole seconds, so a smaller gap may just come from rounding. */
const MAX_IGNORED_GAP = 2000;
/** In milliseconds. The network often corrects the device's clock a little. A larger change was made by the user. */
const MAX_CLOCK_CORRECTION = 60_000;

const LAST_REPLY_KEY = 'lastAnswer';

let clockGap = 0;
let startTimeAtComparison = 0;

/**
 * When the app was started, by the device's clock. So the result changes if somebody sets the clock, and sometimes
 * after the device was in standby for long.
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

const abortErrorOf = ({ reason }: AbortSignal): HttpError =>
  reason instanceof HttpError ? reason : new HttpError('aborted');

/** Call `release` when the request has ended. `AbortSignal.any` would do the same, but is missing on older phones. */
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

export const http = {
  /**
   * How many milliseconds the device's clock is ahead of the server's, according to the last reply. Returns 0 if this
   * is unknown, for example because the user has set the clock since.
   */
  clockGap: (): number => (Math.abs(getStartTime() - startTimeAtComparison) < MAX_CLOCK_CORRECTION ? clockGap : 0),

  serverTime: (deviceTime = Date.now()): Date => {
    const gap = http.clockGap();
    return new Date(deviceTime - (Math.abs(gap) < MAX_IGNORED_GAP ? 0 : gap));
  },

  /** By the server's clock, in milliseconds. Is kept when the app ends. Returns 0 if there was no reply yet. */
  lastReplyTime: (): number => Number(storage.get(LAST_REPLY_KEY)),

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
