import { http } from '#device/http';
import { storage } from '#device/storage';
import type { CodeRow } from '#session/rows';
import { plainDates } from '#values/time/dates';
import { varcheck } from '#values/varcheck';

/** What the device remembers of a user from one login to the next. */
interface UserData {
  /** Enciphered. */
  password?: string;
  /** Sync token of his last good sync, or of the last time the office let him in. */
  last?: string;
  /** When the work of the coming days came. */
  daysCame?: number;
}

const DAYS_KEPT = 4;
const DAY = 86_400_000;

const dataKey = (name: string): string => `user-${name}`;
const codesKey = (name: string): string => `codes-${name}`;

const read = (key: string): object | false => varcheck.isJSON(storage.get(key));

function write(key: string, value: object): void {
  if (Object.keys(value).length) storage.set(key, JSON.stringify(value));
  else storage.remove(key);
}

const isStale = ({ last = '' }: UserData): boolean =>
  last < plainDates.toToken(http.serverTime(Date.now() - DAYS_KEPT * DAY));

/**
 * Who has not synced for days is as good as unknown, unless he is asked for with `allow`. His record stays: a clock that
 * was ahead for a moment must not lock him out until there is a network.
 */
export function getUser(name: string, allow = false): UserData {
  const data = name ? (read(dataKey(name)) as UserData | false) : false;
  return data && (allow || !isStale(data)) ? data : {};
}

/** Adds to what is known of him; an empty record forgets him. */
export function setUser(name: string, data: UserData): void {
  if (name) write(dataKey(name), Object.keys(data).length ? { ...getUser(name, true), ...data } : data);
}

/** The names under which people have signed in here, as they typed them. */
export const knownUserNames = (): string[] =>
  storage.keys().flatMap((key) => (key.startsWith(dataKey('')) ? key.slice(dataKey('').length) : []));

/** The user's own menus and settings. */
export function getUserCodes(name: string): CodeRow[] {
  const codes = name ? read(codesKey(name)) : false;
  return Array.isArray(codes) ? codes : [];
}

export function setUserCodes(name: string, codes: readonly CodeRow[] = []): void {
  if (name) write(codesKey(name), codes);
}

const OFFICE_CODES = 'officeCodes';

/** The menus and settings as the office has them for everybody: a user begins with these, not with the last one's. */
export function getOfficeCodes(): CodeRow[] {
  const codes = read(OFFICE_CODES);
  return Array.isArray(codes) ? codes : [];
}

export const setOfficeCodes = (codes: readonly object[]): void => write(OFFICE_CODES, codes);

/** After a full download of the codes, each user must sign in online once more. */
export function forgetUsers(): void {
  const isOfUser = (key: string) => key.startsWith('user-') || key.startsWith('codes-');
  for (const key of storage.keys().filter(isOfUser)) storage.remove(key);
}
