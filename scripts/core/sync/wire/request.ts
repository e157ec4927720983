import { cipher } from '#session/access/cipher';
import { current } from '#session/current';
import { plainDates } from '#values/time/dates';
import { lastSync } from './lastSync';

/** One entry of a list of things that a request is about, by the office's names of its fields. */
export type SyncObject = Record<string, string | number | null | undefined>;

/** Operations of the office that a screen asks for by name. */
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

/** What the office's log calls a request that is no operation. */
type Label = 'News' | 'Receive Codes' | 'validateuser';

/** What can be asked of the office. A caller names what it needs; `wrapper` adds the rest. */
export interface SyncRequest {
  /** "getsync" receives, "setsync" sends. */
  process?: string;
  company?: string;
  username?: string;
  /** In clear; with `loginSync`, enciphered. */
  password?: string;
  /** A job's number as somebody typed it. */
  number?: string;
  rpidnumber?: string;
  /** The job of which no more is wanted than what is new. */
  updatesOf?: string | readonly string[];
  type?: Operation | Label | '';
  /** ISO dates, or "now". */
  start?: string;
  end?: string;

  /** Download all codes. */
  codeSync?: boolean;
  /** Receive the settings and menus of `username`. */
  loginSync?: boolean;
  resetDefaults?: boolean;
  /** Send one file. */
  fileSync?: boolean;
  /** Send everything that waits, files too. */
  all?: boolean;

  /** True: without the busy indicator. False: with a notice when it has to wait. */
  silent?: boolean;
  /** Send the changes of this job or day only. */
  rp?: string;
  /** Send the changes of this group only. */
  syncOnly?: 'Daily' | 'Code' | 'Remcost';
  /** The user asked for it: what is sent is cut into bursts. */
  userDriven?: boolean;
  sendOnly?: string;
  refreshCharges?: boolean;
  receiveOnly?: boolean;
  /** The kind of diary entries wanted of a range of dates. */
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

/** One entry of what a message asks for, in the order in which the office reads it. */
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

/** The name under which a device without a user asks whether the office is there; without a password, it hears no more. */
const DEVICE_USER = 'tqadmin';

/** Who asks when a request names nobody: the user, or the device itself. */
export function sessionLogin({ username, password, salt } = current.sync): Login {
  if (!username) return { username: DEVICE_USER, password: '' };
  return { username, password: cipher.dec(password, salt) };
}

function started(config?: string | SyncRequest): SyncRequest {
  if (typeof config === 'object') return config;
  if (config !== 'Codes') return config ? { rpidnumber: config } : {};
  lastSync('reset');
  return { codeSync: true, type: 'Receive Codes' };
}

const today = (text: string): string => (text === 'now' ? plainDates.toIso() : text);

/** Completes the caller's own record. "Codes" asks for all codes, any other text for the job of that number. */
export function wrapper(config?: string | SyncRequest): SyncWrapper {
  const own = started(config);
  const request = Object.assign(own, { ...defaults, ...own }) as SyncWrapper;
  request.company = current.companyCode;
  const { username, password } = current.sync;
  if (!request.username) Object.assign(request, request.loginSync ? { username, password } : sessionLogin());
  request.start = today(request.start);
  request.end = today(request.end);
  return request;
}
