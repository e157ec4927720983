import { storage } from './storage';

type HttpReason =
  /** Nobody could be reached: no network, no such host, a refused connection. */
  'unreachable' | 'timeout' | 'aborted';

/** A request that got no whole answer. It never carries the address or the body: both can hold secrets. */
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
  /** A body makes it a POST. A large one comes as a blob, which costs the screen nothing. */
  body?: string | Blob;
  contentType?: string;
  /** Milliseconds until the request is given up; without it, it may take for ever. */
  timeout?: number;
  /** Whichever comes first ends the request. */
  signals?: AbortSignal[];
  /** By this server's clock the device corrects its own. */
  isClockSource?: boolean;
  /** Only whether somebody answers: also who lets no other site read what he says. */
  isPing?: boolean;
}

interface HttpReply {
  ok: boolean;
  status: number;
  text: string;
}

const AGREED = 2000;
/** Networks put a clock right by less than this. */
const STEADY = 60_000;

const LAST = 'lastAnswer';

let clockGap = 0;
let clockStart = 0;

/** When the app started, by the device's clock: another moment as soon as that was set. A long sleep may change it too. */
const startByClock = (): number => Date.now() - performance.now();

/** Not every server tells its time to everybody. */
function compareClocks({ headers }: Response): void {
  const there = Date.parse(headers.get('date') ?? '');
  if (!there) return;
  clockGap = Date.now() - there;
  clockStart = startByClock();
  storage.set(LAST, String(there));
}

const reasonOf = ({ reason }: AbortSignal): HttpError =>
  reason instanceof HttpError ? reason : new HttpError('aborted');

/** One signal for the others and the clock. Phones that get no new browser any more know no `AbortSignal.any`. */
function endWith(signals: AbortSignal[], timeout?: number): { signal: AbortSignal; release(): void } {
  const end = new AbortController();
  const released = new AbortController();
  const timer = timeout ? setTimeout(() => end.abort(new HttpError('timeout')), timeout) : undefined;
  for (const signal of signals) {
    if (signal.aborted) end.abort(reasonOf(signal));
    signal.addEventListener('abort', () => end.abort(reasonOf(signal)), { signal: released.signal });
  }
  const release = () => {
    clearTimeout(timer);
    released.abort();
  };
  return { signal: end.signal, release };
}

export const http = {
  /**
   * How many milliseconds the device's clock is ahead of the server's, by its last answer; 0 when that is unknown, also
   * because the clock was set since.
   */
  clockGap: (): number => (Math.abs(startByClock() - clockStart) < STEADY ? clockGap : 0),

  /** The server's time at a moment of the device's. It tells whole seconds, so two clocks that agree seem to differ a little. */
  serverTime: (moment = Date.now()): Date => {
    const gap = http.clockGap();
    return new Date(moment - (Math.abs(gap) < AGREED ? 0 : gap));
  },

  /** The server's time at its last answer, also to an earlier run of the app. */
  lastReplyTime: (): number => Number(storage.get(LAST)),

  /** Sends a request and reads the whole answer as text, whatever type the server calls it. */
  async send({
    url,
    body,
    contentType,
    timeout,
    signals = [],
    isClockSource,
    isPing,
  }: HttpRequest): Promise<HttpReply> {
    const { signal, release } = endWith(signals, timeout);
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
      // Browsers put the text of a large answer together bit by bit, and taps would wait for all of it.
      const text = new TextDecoder().decode(await reply.arrayBuffer());
      return { ok: reply.ok, status: reply.status, text };
    } catch {
      throw signal.aborted ? reasonOf(signal) : new HttpError('unreachable');
    } finally {
      release();
    }
  },
};
