import { readFileSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Config } from '#session/config';
import { ChangeReceiver } from './changeReceiver';
import { moveClock } from './clock';
import { ConnectionService } from './connectionService';
import { editRows } from './editRows';
import { type Fault, FaultInjector, hotelLoginPage } from './faults';
import { OfficeDatabase } from './officeDatabase';
import type { OfficeState } from './operations/operationHandler';
import { readRequest, requestKindsOf } from './request';
import { StaffAccounts } from './staffAccounts';
import { messagesPage } from './website/messagesPage';
import { overviewPage } from './website/overviewPage';
import { paymentPage } from './website/paymentPage';
import { tablePage } from './website/tablePage';
import { tableTitles } from './website/tableTitles';

export type Middleware = (request: IncomingMessage, response: ServerResponse, next: () => void) => void;

/** What an installation of the app is told about this office; the company's code begins with the prefix. */
const installation: Partial<Config> = { companyCode: 'lantern', warehousePrefix: 'LA' };

/** No office can stand in for the maps provider: its key is the installation's own. */
const mapsKey = (): string => JSON.parse(readFileSync('public/config.json', 'utf8')).mapsKey;

async function bodyOf(request: IncomingMessage): Promise<string> {
  const pieces: Buffer[] = [];
  for await (const piece of request) pieces.push(piece as Buffer);
  return Buffer.concat(pieces).toString('utf8');
}

function send(response: ServerResponse, text: string, type = 'text/plain', status = 200): void {
  const head = {
    'Content-Type': `${type}; charset=utf-8`,
    'Cache-Control': 'no-store',
    Date: new Date().toUTCString(),
  };
  response.writeHead(status, head);
  response.end(text);
}

const sendJson = (response: ServerResponse, value: unknown): void =>
  send(response, JSON.stringify(value, null, 1), 'application/json');

/** Goes wrong in place of an answer; tells whether it did. */
function refuse(response: ServerResponse, { down, page, error, status }: Fault): boolean {
  if (down) response.destroy();
  else if (page) send(response, hotelLoginPage, 'text/html');
  else if (error) send(response, error);
  else if (status) send(response, 'The server could not complete the request.', 'text/plain', status);
  return !!(down || page || error || status);
}

/** The practice office: a connection service with a sample removals company, all of it in memory. */
export function createOffice(): Middleware {
  const books = new OfficeDatabase();
  const staff = new StaffAccounts(books);
  const desk: OfficeState = {
    database: books,
    staff,
    receiver: new ChangeReceiver(books, staff),
    generatedReports: new Map(),
  };
  const service = new ConnectionService(desk);
  const mischiefs = new FaultInjector();

  const reset = ({ company }: { company?: string }) => {
    moveClock();
    books.reset(company);
    for (const part of [staff, desk.receiver, mischiefs]) part.reset();
    desk.generatedReports.clear();
  };

  const commands: Record<string, (body: Fault & { company?: string; to?: number }) => void> = {
    reset,
    misbehave: (body) => mischiefs.inject(body),
    clock: ({ to }) => moveClock(to),
  };

  async function serve(request: IncomingMessage, response: ServerResponse, query: URLSearchParams): Promise<void> {
    const asked = readRequest(query, await bodyOf(request));
    const mischief = mischiefs.consumeFault(requestKindsOf(asked), asked.body?.records);
    if (refuse(response, mischief)) return;
    const reply = service.handleRequest(asked);
    if (mischief.slow) await mischiefs.delayReply(mischief.slow);
    if (mischief.lose) response.destroy();
    else if (mischief.plain) send(response, 'TRUE');
    else send(response, mischief.cut ? reply.slice(0, Math.ceil(reply.length / 2)) : reply);
  }

  async function visit(request: IncomingMessage, response: ServerResponse, place: string): Promise<void> {
    const body = request.method === 'POST' ? JSON.parse((await bodyOf(request)) || '{}') : undefined;
    const table = /^(\w+)\.json$/.exec(place)?.[1];
    if (table) return sendJson(response, body ? editRows(books, table, body) : books.rows(table));
    if (!place) return send(response, overviewPage(books, mischiefs.nextFault()), 'text/html');
    if (place === 'post') return send(response, messagesPage(desk), 'text/html');
    if (Object.hasOwn(tableTitles, place)) return send(response, tablePage(books, place), 'text/html');
    const command = body && Object.hasOwn(commands, place) ? commands[place] : undefined;
    command?.(body);
    send(response, command ? 'TRUE' : 'Nothing here.', 'text/plain', command ? 200 : 404);
  }

  return (request, response, next) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://office');
    const place = /^\/office(?:\/(.*))?$/.exec(pathname);
    if (pathname === '/config.json') return sendJson(response, { ...installation, mapsKey: mapsKey() });
    if (pathname === '/office/portal/ProcessWPayment') return send(response, paymentPage(searchParams), 'text/html');
    if (pathname !== '/vantrelle.aspx' && !place) return next();
    books.refreshSampleData();
    const work = place ? visit(request, response, place[1] ?? '') : serve(request, response, searchParams);
    work.catch(() => send(response, 'FALSE The office could not read the request.', 'text/plain', place ? 400 : 200));
  };
}
