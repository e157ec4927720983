export type HttpReason =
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

export interface HttpRequest {
  url: string;
  /** A body makes it a POST. A large one comes as a blob, which costs the screen nothing. */
  body?: string | Blob;
  contentType?: string;
  /** Milliseconds until the request is given up; without it, it may take for ever. */
  timeout?: number;
  signal?: AbortSignal;
}

export interface HttpReply {
  ok: boolean;
  status: number;
  text: string;
}

let clockGap = 0;

/** Not every server tells its time to everybody. */
function compareClocks({ headers }: Response): void {
  const there = Date.parse(headers.get('date') ?? '');
  clockGap = there ? Date.now() - there : 0;
}

export const http = {
  /** How many milliseconds the device's clock was ahead of the server's that answered last; 0 when that is unknown. */
  clockGap: (): number => clockGap,

  /** Sends a request and reads the whole answer as text, whatever type the server calls it. */
  async send({ url, body, contentType, timeout, signal }: HttpRequest): Promise<HttpReply> {
    const timer = timeout ? AbortSignal.timeout(timeout) : undefined;
    const signals = [timer, signal].filter((s) => s !== undefined);
    try {
      const reply = await fetch(url, {
        method: body === undefined ? 'GET' : 'POST',
        body,
        headers: contentType ? { 'Content-type': contentType } : undefined,
        signal: signals.length ? AbortSignal.any(signals) : undefined,
        cache: 'no-store',
      });
      compareClocks(reply);
      return { ok: reply.ok, status: reply.status, text: await reply.text() };
    } catch {
      if (signal?.aborted) throw signal.reason instanceof HttpError ? signal.reason : new HttpError('aborted');
      throw new HttpError(timer?.aborted ? 'timeout' : 'unreachable');
    }
  },
};
