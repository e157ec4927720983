import { cipher } from '#session/access/cipher';
import { current } from '#session/current';
import { plainDates } from '#values/time/dates';
import { lastSync } from './lastSync';

/** One of the things that a request is about, such as a work of art. The properties have the office's names. */
export type SyncObject = Record<string, string | number | null | undefined>;

/** The operations that a page can request from the office by name, such as moving an object to another location. */
export const operations = [
  'Barcode',
  'SetLocation',
  'SetLocations',
  'SetPallet',
  'GetFile',
  'GetCode',
  'GetImages',
  'UnPack',
  'SetCasing',
  'SaveObject',
  'CreateCopies',
  'AddArtwork',
  'AddComponent',
  'AddContainer',
  'GetRates',
  'ChangePassword',
  'Connect',
  'FinaliseSync',
] as const;

export type Operation = (typeof operations)[number];

/** The names of requests that aren't operations. The office writes them into its log. */
type Label = 'News' | 'Receive Codes' | 'validateuser';

/** A request to the office. A caller gives only what the request needs, and `wrapper` adds the rest. */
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
  type?: Operation | Label | '';
  /** The first day of the requested jobs: an ISO date, or "now" for today. */
  start?: string;
  /** The last day of the requested jobs, like `start`. */
  end?: string;

  /** Download all codes. */
  codeSync?: boolean;
  /** Receive the settings and menus of `username`. */
  loginSync?: boolean;
  /** The office should delete the user's own settings first, so that they get the office's default settings. */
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
  /** The user has started this and waits for it. Many changes are then sent in several requests. */
  userDriven?: boolean;
  /** "Yes" if the office should only store the changes and not send any updates. */
  sendOnly?: string;
  /** The office should calculate the charges of the job again. */
  refreshCharges?: boolean;
  /** Don't send any changes. */
  receiveOnly?: boolean;
  /** The kind of diary entries that are requested for the days from `start` to `end`. */
  diary?: string;

  barcode?: string;
  barcodetype?: string;
  selfonly?: string;
  showallobjs?: string;
  location?: string;
  pallet?: string;
  objects?: readonly SyncObject[];
  objecttable?: string;
  objecttype?: string;
  codetype?: string;
  codecode?: string;
  codefilter?: string | boolean;
  pageIndex?: number;
  file?: string;
  oldPassword?: string;
  newPassword?: string;
}

/**
 * One of the things that a request asks the office for, such as the updates of a job. The order of its properties
 * counts.
 */
export type RequestEntry = Record<string, unknown>;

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
 * A device on which nobody is signed in uses this name to test the connection. Without a password, it receives no data.
 */
const DEVICE_USER = 'tqadmin';

/**
 * Returns the name and password of the signed-in user for a request. If nobody is signed in, returns the device's name.
 */
export function sessionLogin({ username, password, salt } = current.sync): Login {
  if (!username) return { username: DEVICE_USER, password: '' };
  return { username, password: cipher.dec(password, salt) };
}

/** Returns the request that the argument of `wrapper` stands for. */
function parseConfig(config?: string | SyncRequest): SyncRequest {
  if (typeof config === 'object') return config;
  if (config !== 'Codes') return config ? { rpidnumber: config } : {};
  lastSync('reset');
  return { codeSync: true, type: 'Receive Codes' };
}

const replaceNow = (date: string): string => (date === 'now' ? plainDates.toIso() : date);

/**
 * Adds to a request what all requests need: the company, the login, and default values. The text "Codes" stands for a
 * request for all codes, and any other text for a request for the job with that number. Changes the given object.
 */
export function wrapper(config?: string | SyncRequest): SyncWrapper {
  const givenRequest = parseConfig(config);
  const request = Object.assign(givenRequest, { ...defaults, ...givenRequest }) as SyncWrapper;
  request.company = current.companyCode;
  const { username, password } = current.sync;
  if (!request.username) Object.assign(request, request.loginSync ? { username, password } : sessionLogin());
  request.start = replaceNow(request.start);
  request.end = replaceNow(request.end);
  return request;
}
