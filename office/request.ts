import { readFileSync } from 'node:fs';
import { parseDataMap } from '#database/map/dataMap';
import { encoding } from '#libs/scrambler';
import { type RequestBody, readEnvelopeBody, readRequestBody } from './requestBody';

export const dataMap = parseDataMap(readFileSync(new URL('../xml/datamap.xml', import.meta.url), 'utf8'));

/** What the office reads of a request before it answers. */
export interface ServiceRequest {
  name: string;
  password: string;
  /** Nothing for the login check, which has no body. */
  body?: RequestBody;
  /** A request for kinds of job comes in an element of its own, before the rows. */
  jobType?: Record<string, string>;
}

function readJobType(body: string): Record<string, string> | undefined {
  const element = readEnvelopeBody(body).children.find(({ name }) => name === 'JobType');
  return element && Object.fromEntries(element.children.map(({ name, text }) => [name, text]));
}

export function readRequest(query: URLSearchParams, body: string): ServiceRequest {
  const [name, password] = ['a', 'b'].map((key) => encoding.webDecodePlain(query.get(key))) as [string, string];
  if (!body) return { name, password };
  const jobType = body.includes('<JobType>') ? readJobType(body) : undefined;
  return { name, password, body: readRequestBody(dataMap, body), jobType };
}

/** What a request is about: the kinds of its jobs list and the tables of its rows. */
export const requestKindsOf = ({ body, jobType }: ServiceRequest): string[] =>
  body
    ? [
        ...body.operations.map(({ fields }) => fields.Type ?? 'Job'),
        ...Object.keys(body.records),
        ...(jobType ? ['JobType'] : []),
      ]
    : ['validateuser'];
