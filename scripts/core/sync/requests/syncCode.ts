import { current } from '#session/current';
import type { SyncResult } from '../run/syncResult';

/** A page with so many rows has another after it. */
const FULL_PAGE = 510;

interface CodeRequest {
  process: 'getsync';
  type: 'GetCode';
  codetype: string;
  codecode: string;
  codefilter: string | true;
  pageIndex: number;
  username: string;
}

/** Asks the office for the codes of one kind: `syncCode(kind, code, filter)`. Of locations it fetches every page. */
export const createSyncCode =
  (ask: (request: CodeRequest) => Promise<SyncResult>) =>
  async (kind: string, code = '', filter?: string | boolean, pageIndex = 0): Promise<SyncResult> => {
    const gathered: NonNullable<SyncResult['updates']['Code']> = [];
    for (let page = pageIndex; ; page++) {
      const answer = await ask({
        process: 'getsync',
        type: 'GetCode',
        codetype: kind,
        codecode: code,
        codefilter: filter || true,
        pageIndex: page,
        username: current.user.ccode,
      });
      const { Code: rows = [] } = answer.updates;
      if (answer.outcome !== 'done' || kind.toLowerCase() !== 'location') return answer;
      for (const row of rows) gathered.push(row);
      if (rows.length < FULL_PAGE) return { ...answer, updates: { ...answer.updates, Code: gathered } };
    }
  };
