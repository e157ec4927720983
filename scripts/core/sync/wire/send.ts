import { parse } from '#database/map/parse';
import { strings } from '#values/text/strings';
import { type SyncRequest, wrapper } from './request';
import { web } from './web';

const post = (xml: string, request: SyncRequest, timeout?: number): Promise<string> =>
  web.post(web.getSyncURL(request), strings.filterString(xml), timeout);

/** Posts a message of the caller's own and answers the text of the reply. */
export const send = (xml: string, request: SyncRequest = wrapper({ process: 'setsync' })): Promise<string> =>
  post(xml, request);

/** Nobody should wait long to hear that there is no answer. */
const CONNECT_TIME = 10_000;

/** Asks whether the office's database answers: it says "TRUE". Rejects when nobody does. */
export const connect = (): Promise<string> =>
  post(parse.create({}, { User: '', Jobs: { Type: 'Connect' } }), wrapper({ process: 'setsync' }), CONNECT_TIME);
