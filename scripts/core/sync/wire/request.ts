import { cipher } from '#session/access/cipher';
import { current } from '#session/current';
import { plainDates } from '#values/time/dates';
import { lastSync } from './lastSync';

/** An object of the warehouse, such as a work of art. The properties have the server's names. */
export type SyncObject = Record<string, string | number | null | undefined>;

/** A page can request these operations by name. Most of them change objects of the warehouse. */
export const pageOperations = [
  'Barcode', // find what a scanned barcode belongs to
  'SetLocation', // send the changes of objects that were moved to another location
  'SetLocations', // let the server move objects to another location
  'SetPallet', // put objects onto a pallet
  'GetFile',
  'GetCode', // download reference data of one type, such as vehicles
  'GetImages', // download the photos of objects
  'UnPack', // take objects out of their container
  'SetCasing', // pack objects into a container, such as a crate
  'SaveObject',
  'CreateCopies', // add copies of an object
  'AddArtwork', // add a work of art to a job
  'AddComponent', // add a part of a work of art
  'AddContainer',
  'GetRates',
  'ChangePassword',
  'Connect', // test the connection
  'FinaliseSync', // report that an action of the user, which took several requests, is complete
] as const;

export type PageOperation = (typeof pageOperations)[number];

/** The names of requests that aren't operations. The server writes them into its log. */
type Label = 'News' | 'Receive Codes' | 'validateuser';

/** `wrapper` adds what a caller leaves out. */
export interface SyncRequest {
  /** "getsync" receives, "setsync" sends. */
  process?: string;
  company?: string;
  username?: string;
  /** Is encrypted if `loginSync` is true, otherwise plain text. */
  password?: string;
  /** The number of a job as the user has typed it. */
  number?: string;
  /** Requests the job with this number. */
  rpidnumber?: string;
  /** Requests only what has changed in these jobs since the last request. */
  updatesOf?: string | readonly string[];
  type?: PageOperation | Label | '';
  /** The first day of the requested jobs: an ISO date, or "now" for today. */
  start?: string;
  /** The last day of the requested jobs, like `start`. */
  end?: string;

  /** Download the complete reference data: settings, menus, staff, the catalogue and so on. */
  codeSync?: boolean;
  /** Receive the settings and menus of `username`. */
  loginSync?: boolean;
  /** The server should delete the user's own settings first, so that they get the office's default settings. */
  resetDefaults?: boolean;
  /** Send one file. */
  fileSync?: boolean;
  /** Send all pending changes, including files. */
  all?: boolean;

  /** True: don't show the busy indicator. False: also tell the user if the request has to wait for another one. */
  silent?: boolean;
  /** Send only the changes of this job or day. */
  rp?: string;
  /** Send only the changes of this group on the sync page. */
  syncOnly?: 'Daily' | 'Code' | 'Remcost';
  /** The user has started this request and waits for the result. Many changes are then sent in several requests. */
  userDriven?: boolean;
  /** "Yes" if the server should only store the changes and not send any updates. */
  sendOnly?: string;
  /** The server should calculate the charges of the job again. */
  refreshCharges?: boolean;
  /** Don't send any changes. */
  receiveOnly?: boolean;
  /** The kind of diary entries that are requested for the days from `start` to `end`. */
  diary?: string;

  /** After "Partial:", a part of the number is enough. "Location:" finds all locations that begin with the text. */
  barcode?: string;
  /** What the barcode may belong to, such as "Container,Location". */
  barcodetype?: string;
  /** "Y" if the server should return an object without its contents. */
  selfonly?: string;
  /** "Y" if the app shows more details of the objects than usual. */
  showallobjs?: string;
  location?: string;
  pallet?: string;
  objects?: readonly SyncObject[];
  /** The server's table with the `objects`: "inventory" for the warehouse, "reminvent" for the items of jobs. */
  objecttable?: string;
  objecttype?: string;
  codetype?: string;
  codecode?: string;
  /** Is true if there is no filter. */
  codefilter?: string | boolean;
  pageIndex?: number;
  file?: string;
  oldPassword?: string;
  newPassword?: string;
}

/**
 * One of the things that a request asks the server for, such as the updates of a job: `{ Rpid: 'R10234', LastSync }`.
 * The order of the properties counts.
 */
export type RequestedOperation = Record<string, unknown>;

const defaults = {
  process: 'getsync',
  username: '',
  password: '',
  number: '',
  rpidnumber: '',
  type: '',
  start: '',
  end: '',
  codeSync: false,
};

export type SyncWrapper = SyncRequest & Required<Pick<SyncRequest, keyof typeof defaults | 'company'>>;

export interface Login {
  username: string;
  password: string;
}

/**
 * While nobody is signed in, the device uses this name to test the connection. Without a password, it receives no data.
 */
const DEVICE_USER = 'tqadmin';

export function sessionLogin({ username, password, salt } = current.sync): Login {
  if (!username) return { username: DEVICE_USER, password: '' };
  return { username, password: cipher.dec(password, salt) };
}

function expandShortRequest(requestOrText?: string | SyncRequest): SyncRequest {
  if (typeof requestOrText === 'object') return requestOrText;
  if (requestOrText !== 'Codes') return requestOrText ? { rpidnumber: requestOrText } : {};
  // Until the download is complete, the device counts as not set up.
  lastSync('reset');
  return { codeSync: true, type: 'Receive Codes' };
}

const replaceNow = (date: string): string => (date === 'now' ? plainDates.toIso() : date);

/**
 * Adds the company, the login of the current user and default values. An object is changed in place. A text is the
 * number of a job, or "Codes" for all reference data.
 */
export function wrapper(requestOrText?: string | SyncRequest): SyncWrapper {
  const givenRequest = expandShortRequest(requestOrText);
  const request = Object.assign(givenRequest, { ...defaults, ...givenRequest }) as SyncWrapper;
  request.company = current.companyCode;
  if (!request.username) {
    const { username, password } = current.sync;
    // With `loginSync`, the password stays encrypted.
    Object.assign(request, request.loginSync ? { username, password } : sessionLogin());
  }
  request.start = replaceNow(request.start);
  request.end = replaceNow(request.end);
  return request;
}
