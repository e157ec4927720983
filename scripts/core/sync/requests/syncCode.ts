import { current } from '#session/current';
import type { SyncResult } from '../run/syncResult';

/** The office sends codes in pages of this many rows. If a page has fewer, it is the last one. */
const PAGE_SIZE = 510;

interface CodeRequest {
  process: 'getsync';
  type: 'GetCode';
  codetype: string;
  codecode: string;
  codefilter: string | true;
  pageIndex: number;
  username: string;
}

/**
 * Returns the function `syncCode(type, code, filter)`, which fetches the codes of one type from the office, such as
 * vehicles. There may be thousands of warehouse locations, so all of their pages are fetched. Of other types, one page
 * is enough.
 */
export const createSyncCode =
  (sendRequest: (request: CodeRequest) => Promise<SyncResult>) =>
  async (codeType: string, code = '', filter?: string | boolean, firstPage = 0): Promise<SyncResult> => {
    const fetchedCodes: NonNullable<SyncResult['updates']['Code']> = [];
    for (let pageIndex = firstPage; ; pageIndex++) {
      const result = await sendRequest({
        process: 'getsync',
        type: 'GetCode',
        codetype: codeType,
        codecode: code,
        codefilter: filter || true,
        pageIndex,
        username: current.user.ccode,
      });
      const { Code: pageRows = [] } = result.updates;
      if (result.outcome !== 'done' || codeType.toLowerCase() !== 'location') return result;
      for (const row of pageRows) fetchedCodes.push(row);
      if (pageRows.length < PAGE_SIZE) return { ...result, updates: { ...result.updates, Code: fetchedCodes } };
    }
  };
