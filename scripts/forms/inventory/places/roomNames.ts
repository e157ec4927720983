import { toStoredName } from '../state/selectedPlace';

const NUMBER_AT_END = /[\d\s]*$/;

/** A room's name without the number at its end. */
export const removeRoomNumber = (name: string): string => name.replace(NUMBER_AT_END, '');

/** The next room of the same kind: Bedroom, Bedroom 1, Bedroom 2. */
export function nextRoom(name: string): string {
  if (!toStoredName(name)) return name;
  const base = removeRoomNumber(name);
  const end = name.slice(base.length);
  const digits = end.replace(/\s/g, '');
  return `${base}${digits && !/^\s/.test(end) ? '' : ' '}${Number(digits) + 1}`;
}

const SOFT_HYPHEN = '\u00ad';
const firstHalves = ['base', 'bath', 'bed', 'board', 'sun', 'work', 'add', 'resi'];

/** Lets a long name break on a tile where a reader would break it. */
export function addSoftHyphens(text: string): string {
  if (text.includes('&shy;')) return text.replaceAll('&shy;', SOFT_HYPHEN);
  return firstHalves.reduce((broken, half) => broken.replace(new RegExp(half, 'i'), `$&${SOFT_HYPHEN}`), text);
}
