import type { IncomingCode } from '#session/codeBuffer';
import { current } from '#session/current';

/** A page with so many rows has another after it. */
const FULL_PAGE = 510;

export interface CodeRequest {
  process: 'getsync';
  type: 'GetCode';
  codetype: string;
  codecode: string;
  codefilter: string | true;
  pageIndex: number;
  username: string;
}

/** What a run has brought: the received rows by table. */
export interface CodeReply {
  updates: { Code?: IncomingCode[] };
}

/** False, or the office's own words when it refuses. */
type Refusal = false | string | undefined;

/**
 * Asks the office for the codes of one kind: `syncCode(kind, code, filter)`.
 * The sync engine gives the way there: an operation that sends one request and answers what came back.
 */
export const codeRequests =
  <Reply extends CodeReply>(send: (request: CodeRequest) => Promise<Reply | Refusal>) =>
  async (kind: string, code = '', filter?: string | boolean, pageIndex = 0): Promise<Reply | Refusal> => {
    const gathered: IncomingCode[] = [];
    for (let page = pageIndex; ; page++) {
      const reply = await send({
        process: 'getsync',
        type: 'GetCode',
        codetype: kind,
        codecode: code,
        codefilter: filter || true,
        pageIndex: page,
        username: current.user.ccode,
      });
      const rows = typeof reply === 'object' && reply.updates.Code;
      if (!rows || kind.toLowerCase() !== 'location') return reply;
      for (const row of rows) gathered.push(row);
      if (rows.length < FULL_PAGE) return { ...reply, updates: { ...reply.updates, Code: gathered } };
    }
  };
