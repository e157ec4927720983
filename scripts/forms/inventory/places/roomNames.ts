import { toStoredPlaceName } from '../state/selectedPlace';

const NUMBER_AT_END = /[\d\s]*$/;

/** "Bedroom 2" becomes "Bedroom". */
export const removeRoomNumber = (name: string): string => name.replace(NUMBER_AT_END, '');

/** "Bedroom 1" follows "Bedroom", and "Bedroom2" follows "Bedroom1". */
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

/** A small tile may divide these names: "Base-ment" and "Bath-room". */
export function addSoftHyphens(text: string): string {
  if (text.includes('&shy;')) return text.replaceAll('&shy;', SOFT_HYPHEN);
  return firstHalves.reduce(
    (hyphenated, firstHalf) => hyphenated.replace(new RegExp(firstHalf, 'i'), `$&${SOFT_HYPHEN}`),
    text,
  );
}
