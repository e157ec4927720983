import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { includeRowIds } from '#database/map/dataMap';
import { createRequest, type RecordSet } from '#database/map/syncRequest';
import { encoding } from '#libs/scrambler';
import type { RowsByTable } from './company/company';
import type { OfficeRow } from './company/createRows';
import { createOffice } from './office';
import { dataMap } from './request';

const mapWithRowIds = includeRowIds(dataMap);

/** For example `{ Type: 'JobSync', Rpid: 'R10234' }`. */
type OperationFields = Record<string, string | OfficeRow[]>;

/** Each test file starts an office on a port of its own. */
export async function startTestOffice() {
  const office = createOffice();
  let onNextReply: (() => Promise<unknown>) | undefined;
  const server = createServer((request, response) => {
    if (onNextReply && request.url?.startsWith('/vantrelle')) {
      const work = onNextReply;
      const endResponse = response.end.bind(response);
      onNextReply = undefined;
      Object.assign(response, { end: (text: string) => void work().finally(() => endResponse(text)) });
    }
    office(request, response, () => response.end('the app'));
  });
  // Never close an idle connection, because a request could use the connection at the same moment.
  server.keepAliveTimeout = 0;
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const baseUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  /** Runs `work` after the office has carried out the next request, and before it sends the reply. */
  const beforeNextReply = (work: () => Promise<unknown>): void => {
    onNextReply = work;
  };

  const get = async (path: string) => (await fetch(baseUrl + path)).text();
  /** Sends a command such as "reset", or edits the rows of a table ("Diary.json"). */
  const post = async (path: string, body: object = {}) =>
    (await fetch(`${baseUrl}/office/${path}`, { method: 'POST', body: JSON.stringify(body) })).text();
  const officeRows = async (table: string, values: OfficeRow = {}): Promise<OfficeRow[]> => {
    const rows: OfficeRow[] = JSON.parse(await get(`/office/${table}.json`));
    return rows.filter((row) => Object.entries(values).every(([column, value]) => row[column] === value));
  };

  function simulateDevice(name: string, password = 'practice') {
    const createUrl = (process: string) =>
      `${baseUrl}/vantrelle.aspx?p=${encoding.webEncode(process)}&c=&a=${encoding.webEncode(name, true)}&b=${encoding.webEncode(password, true)}&s=&w1=Tavu`;
    const send = async (
      operations: OperationFields[],
      records: RecordSet = {},
      header: OfficeRow = {},
    ): Promise<string> => {
      const body = createRequest(mapWithRowIds, records, { User: '104', userInit: name, ...header, Jobs: operations });
      return (await fetch(createUrl('setsync'), { method: 'POST', body })).text();
    };
    return {
      send,
      /** The reply is "TRUE" if name and password are correct. */
      login: async () => (await fetch(`${createUrl('getsync')}&w2=validateuser`)).text(),
      /** Returns the rows of the reply. */
      sync: async (operations: OperationFields[], records?: RecordSet, header?: OfficeRow): Promise<RowsByTable> => {
        const reply = await send(operations, records, header);
        return reply === 'TRUE' ? {} : JSON.parse(reply);
      },
    };
  }

  return { baseUrl, get, post, officeRows, simulateDevice, beforeNextReply, close: () => server.close() };
}
