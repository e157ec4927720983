import { toStoredPlaceName } from '../state/selectedPlace';

const NUMBER_AT_END = /[\d\s]*$/;

/** Returns the name of a room without the number at its end: "Bedroom" for "Bedroom 2". */
export const removeRoomNumber = (name: string): string => name.replace(NUMBER_AT_END, '');

/** Returns the next room of the same kind: "Bedroom 1" after "Bedroom", and "Bedroom2" after "Bedroom1". */
export function nextRoomName(name: string): string {
  if (!toStoredPlaceName(name)) return name;
  const nameWithoutNumber = removeRoomNumber(name);
  const numberPart = name.slice(nameWithoutNumber.length);
  const digits = numberPart.replace(/\s/g, '');
  const isNumberAttached = digits && !/^\s/.test(numberPart);
  return `${nameWithoutNumber}${isNumberAttached ? '' : ' '}${Number(digits) + 1}`;
}

const SOFT_HYPHEN = '\u00ad';
const firstHalves = ['base', 'bath', 'bed', 'board', 'sun', 'work', 'add', 'resi'];

/** Marks where a long name may be divided on a small tile, such as "Base-ment" and "Bath-room". */
export function addSoftHyphens(text: string): string {
  if (text.includes('&shy;')) return text.replaceAll('&shy;', SOFT_HYPHEN);
  return firstHalves.reduce(
    (hyphenated, firstHalf) => hyphenated.replace(new RegExp(firstHalf, 'i'), `$&${SOFT_HYPHEN}`),
    text,
  );
}
