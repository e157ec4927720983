import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { includeRowIds } from '#database/map/dataMap';
import { createRequest, type RecordSet } from '#database/map/syncRequest';
import { encoding } from '#libs/scrambler';
import type { RowsByTable } from './company/company';
import type { OfficeRow } from './company/createRows';
import { createOffice } from './office';
import { dataMap } from './request';

const wireMap = includeRowIds(dataMap);

type Entry = Record<string, string | OfficeRow[]>;

/** An office of its own behind a real address, and devices that write to it as the app does. */
export async function startTestOffice() {
  const office = createOffice();
  let meanwhile: (() => Promise<unknown>) | undefined;
  const server = createServer((request, response) => {
    if (meanwhile && request.url?.startsWith('/vantrelle')) {
      const [work, end] = [meanwhile, response.end.bind(response)];
      meanwhile = undefined;
      Object.assign(response, { end: (text: string) => void work().finally(() => end(text)) });
    }
    office(request, response, () => response.end('the app'));
  });
  // A busy machine may take up a connection again just as the server ends it for having been idle.
  server.keepAliveTimeout = 0;
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const baseUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  /** Does this when the office has taken in what comes next, and before it answers. */
  const beforeNextReply = (work: () => Promise<unknown>): void => {
    meanwhile = work;
  };

  const get = async (path: string) => (await fetch(baseUrl + path)).text();
  const post = async (path: string, body: object = {}) =>
    (await fetch(`${baseUrl}/office/${path}`, { method: 'POST', body: JSON.stringify(body) })).text();
  /** The rows of a table, or those with these cells. */
  const officeRows = async (table: string, cells: OfficeRow = {}): Promise<OfficeRow[]> => {
    const all: OfficeRow[] = JSON.parse(await get(`/office/${table}.json`));
    return all.filter((row) => Object.entries(cells).every(([column, value]) => row[column] === value));
  };

  function simulateDevice(name: string, password = 'practice') {
    const address = (process: string) =>
      `${baseUrl}/vantrelle.aspx?p=${encoding.webEncode(process)}&c=&a=${encoding.webEncode(name, true)}&b=${encoding.webEncode(password, true)}&s=&w1=Tavu`;
    const send = async (jobs: Entry[], records: RecordSet = {}, header: OfficeRow = {}): Promise<string> => {
      const body = createRequest(wireMap, records, { User: '104', userInit: name, ...header, Jobs: jobs });
      return (await fetch(address('setsync'), { method: 'POST', body })).text();
    };
    return {
      send,
      login: async () => (await fetch(`${address('getsync')}&w2=validateuser`)).text(),
      /** The rows of an answer; an answer without rows is none. */
      sync: async (jobs: Entry[], records?: RecordSet, header?: OfficeRow): Promise<RowsByTable> => {
        const reply = await send(jobs, records, header);
        return reply === 'TRUE' ? {} : JSON.parse(reply);
      },
    };
  }

  return { baseUrl, get, post, officeRows, simulateDevice, beforeNextReply, close: () => server.close() };
}
