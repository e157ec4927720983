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

/** The company's code begins with the `warehousePrefix`, so that the app has the extra fields for warehouse objects. */
const installation: Partial<Config> = { companyCode: 'lantern', warehousePrefix: 'LA' };

/** The app needs its real key, because the practice office can't simulate the maps. */
const readMapsKey = (): string => JSON.parse(readFileSync('public/config.json', 'utf8')).mapsKey;

async function readBody(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk as Buffer);
  return Buffer.concat(chunks).toString('utf8');
}

function send(response: ServerResponse, text: string, type = 'text/plain', status = 200): void {
  const headers = {
    'Content-Type': `${type}; charset=utf-8`,
    'Cache-Control': 'no-store',
    Date: new Date().toUTCString(),
  };
  response.writeHead(status, headers);
  response.end(text);
}

const sendJson = (response: ServerResponse, value: unknown): void =>
  send(response, JSON.stringify(value, null, 1), 'application/json');

/** Returns false if the request has to be carried out. */
function sendRefusal(response: ServerResponse, { down, page, error, status }: Fault): boolean {
  if (down) response.destroy();
  else if (page) send(response, hotelLoginPage, 'text/html');
  else if (error) send(response, error);
  else if (status) send(response, 'The server could not complete the request.', 'text/plain', status);
  return !!(down || page || error || status);
}

/**
 * The app synchronises with this made-up removals company in tests and on a developer's machine. Under `/office/`, it
 * also has a website, on which a visitor can see and edit the data. All data is in memory only.
 */
export function createOffice(): Middleware {
  const database = new OfficeDatabase();
  const staff = new StaffAccounts(database);
  const office: OfficeState = {
    database,
    staff,
    receiver: new ChangeReceiver(database, staff),
    generatedReports: new Map(),
  };
  const service = new ConnectionService(office);
  const faults = new FaultInjector();

  const reset = ({ company }: { company?: string }) => {
    moveClock();
    database.reset(company);
    for (const part of [staff, office.receiver, faults]) part.reset();
    office.generatedReports.clear();
  };

  /** The commands for tests and for the website, such as a POST request to `/office/reset`. */
  const commands: Record<string, (body: Fault & { company?: string; to?: number }) => void> = {
    reset,
    misbehave: (fault) => faults.inject(fault),
    clock: ({ to }) => moveClock(to),
  };

  async function serveApp(request: IncomingMessage, response: ServerResponse, query: URLSearchParams): Promise<void> {
    const serviceRequest = readRequest(query, await readBody(request));
    const fault = faults.consumeFault(requestKindsOf(serviceRequest), serviceRequest.body?.records);
    if (sendRefusal(response, fault)) return;
    const reply = service.handleRequest(serviceRequest);
    if (fault.slow) await faults.delayReply(fault.slow);
    if (fault.lose) response.destroy();
    else if (fault.plain) send(response, 'TRUE');
    else send(response, fault.cut ? reply.slice(0, Math.ceil(reply.length / 2)) : reply);
  }

  /** The path is a page, a command, or the rows of a table ("Diary.json"), which a POST request edits. */
  async function serveWebsite(request: IncomingMessage, response: ServerResponse, path: string): Promise<void> {
    const body = request.method === 'POST' ? JSON.parse((await readBody(request)) || '{}') : undefined;
    const table = /^(\w+)\.json$/.exec(path)?.[1];
    if (table) return sendJson(response, body ? editRows(database, table, body) : database.rows(table));
    if (!path) return send(response, overviewPage(database, faults.nextFault()), 'text/html');
    if (path === 'post') return send(response, messagesPage(office), 'text/html');
    if (Object.hasOwn(tableTitles, path)) return send(response, tablePage(database, path), 'text/html');
    const command = body && Object.hasOwn(commands, path) ? commands[path] : undefined;
    command?.(body);
    send(response, command ? 'TRUE' : 'Nothing here.', 'text/plain', command ? 200 : 404);
  }

  return (request, response, next) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://office');
    const websiteMatch = /^\/office(?:\/(.*))?$/.exec(pathname);
    if (pathname === '/config.json') return sendJson(response, { ...installation, mapsKey: readMapsKey() });
    if (pathname === '/office/portal/ProcessWPayment') return send(response, paymentPage(searchParams), 'text/html');
    // `/vantrelle.aspx` is the connection service.
    if (pathname !== '/vantrelle.aspx' && !websiteMatch) return next();
    database.refreshSampleData();
    const result = websiteMatch
      ? serveWebsite(request, response, websiteMatch[1] ?? '')
      : serveApp(request, response, searchParams);
    const errorStatus = websiteMatch ? 400 : 200;
    result.catch(() => send(response, 'FALSE The office could not read the request.', 'text/plain', errorStatus));
  };
}
