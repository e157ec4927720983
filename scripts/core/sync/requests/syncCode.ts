import { current } from '#session/current';
import type { SyncResult } from '../run/syncResult';

/** The server defines this number of rows. */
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
 * `syncCode` downloads reference data of one type, such as vehicles. `code` limits the download to entries that contain
 * this text. There may be thousands of warehouse locations, so all of their pages are downloaded. Of any other type,
 * only one page is needed.
 */
export const createSyncCode =
  (sendRequest: (request: CodeRequest) => Promise<SyncResult>) =>
  async (codeType: string, code = '', filter?: string | boolean, firstPage = 0): Promise<SyncResult> => {
    const needsAllPages = codeType.toLowerCase() === 'location';
    const downloadedRows: NonNullable<SyncResult['updates']['Code']> = [];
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
      if (result.outcome !== 'done' || !needsAllPages) return result;
      const { Code: pageRows = [] } = result.updates;
      for (const row of pageRows) downloadedRows.push(row);
      const isLastPage = pageRows.length < PAGE_SIZE;
      if (isLastPage) return { ...result, updates: { ...result.updates, Code: downloadedRows } };
    }
  };
