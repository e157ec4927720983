import { readFileSync } from 'node:fs';
import { parseDataMap } from '#database/map/dataMap';
import { encoding } from '#libs/scrambler';
import { type RequestBody, readEnvelopeBody, readRequestBody } from './requestBody';

export const dataMap = parseDataMap(readFileSync(new URL('../xml/datamap.xml', import.meta.url), 'utf8'));

export interface ServiceRequest {
  name: string;
  password: string;
  /** Is missing if the request only checks the login. */
  body?: RequestBody;
  /** The job (`RNumber`) and the kinds of job that the crew has selected for it (`Type`), such as "LOCAL,STORE". */
  jobType?: Record<string, string>;
}

/** This element is neither an operation nor a row. */
function parseJobType(body: string): Record<string, string> | undefined {
  const element = readEnvelopeBody(body).children.find(({ name }) => name === 'JobType');
  return element && Object.fromEntries(element.children.map(({ name, text }) => [name, text]));
}

/** Name and password are in the address as the scrambled parameters `a` and `b`. */
export function readRequest(query: URLSearchParams, body: string): ServiceRequest {
  const decodeParameter = (key: string) => encoding.webDecodePlain(query.get(key));
  const login = { name: decodeParameter('a'), password: decodeParameter('b') };
  if (!body) return login;
  const jobType = body.includes('<JobType>') ? parseJobType(body) : undefined;
  return { ...login, body: readRequestBody(dataMap, body), jobType };
}

/**
 * Returns the types of the operations and the tables of the rows, such as "JobSync" and "File". With them, a test
 * selects the requests that should fail.
 */
export function requestKindsOf({ body, jobType }: ServiceRequest): string[] {
  if (!body) return ['validateuser'];
  // A request for the updates of a job is an operation without a type.
  const operationTypes = body.operations.map(({ fields }) => fields.Type ?? 'Job');
  return [...operationTypes, ...Object.keys(body.records), ...(jobType ? ['JobType'] : [])];
}
