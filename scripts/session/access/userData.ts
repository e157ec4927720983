import { http } from '#device/http';
import { storage } from '#device/storage';
import type { ReferenceRow } from '#session/rows';
import { plainDates } from '#values/time/dates';
import { varcheck } from '#values/varcheck';

/** What the device remembers of a user after they have signed out. */
interface UserData {
  /** Is encrypted by `cipher`. */
  password?: string;
  /** The sync token of the last time when the server has accepted the user or their data. */
  last?: string;
  /** When the work of the next days was received. */
  daysCame?: number;
}

/** For so many days after the last contact with the server, users can sign in offline. */
const MAX_DAYS_OFFLINE = 4;
const DAY = 86_400_000;

const dataKey = (name: string): string => `user-${name}`;
const codesKey = (name: string): string => `codes-${name}`;

const readJson = (key: string): object | false => varcheck.isJSON(storage.get(key));

function storeJson(key: string, value: object): void {
  if (Object.keys(value).length) storage.set(key, JSON.stringify(value));
  else storage.remove(key);
}

const isOutdated = ({ last: lastContact = '' }: UserData): boolean =>
  lastContact < plainDates.toToken(http.serverTime(Date.now() - MAX_DAYS_OFFLINE * DAY));

/**
 * Returns an empty object if the user had no contact with the server for 4 days, unless `allowOutdated` is true. The
 * outdated data isn't deleted, because the clock of the device may only be wrong for a moment.
 */
export function getUser(name: string, allowOutdated = false): UserData {
  const data = name ? (readJson(dataKey(name)) as UserData | false) : false;
  return data && (allowOutdated || !isOutdated(data)) ? data : {};
}

/** Adds to the stored data of a user. An empty object deletes all data of the user. */
export function setUser(name: string, data: UserData): void {
  if (name) storeJson(dataKey(name), Object.keys(data).length ? { ...getUser(name, true), ...data } : data);
}

/** Returns the names with which people have signed in on this device, as they have typed them. */
export const knownUserNames = (): string[] =>
  storage.keys().flatMap((key) => (key.startsWith(dataKey('')) ? key.slice(dataKey('').length) : []));

/** Returns the user's own menus and settings from their last session. */
export function getUserCodes(name: string): ReferenceRow[] {
  const codes = name ? readJson(codesKey(name)) : false;
  return Array.isArray(codes) ? codes : [];
}

export function setUserCodes(name: string, codes: readonly ReferenceRow[] = []): void {
  if (name) storeJson(codesKey(name), codes);
}

const OFFICE_CODES_KEY = 'officeCodes';

/** Returns the default menus and settings of the office, with which a new user begins. */
export function getDefaultUserCodes(): ReferenceRow[] {
  const codes = readJson(OFFICE_CODES_KEY);
  return Array.isArray(codes) ? codes : [];
}

export const setDefaultUserCodes = (codes: readonly object[]): void => storeJson(OFFICE_CODES_KEY, codes);

/** Call this after a download of all reference data. Each user then has to be online for their next login. */
export function deleteRememberedUsers(): void {
  const isUserKey = (key: string) => key.startsWith('user-') || key.startsWith('codes-');
  for (const key of storage.keys().filter(isUserKey)) storage.remove(key);
}
