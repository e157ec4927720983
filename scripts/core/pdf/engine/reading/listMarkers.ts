/** By their names in CSS. */
const bullets: Record<string, string> = { disc: '•', circle: '◦', square: '▪' };

/** The values of Roman numerals, the highest first. */
const romanNumerals = Object.entries({
  m: 1000,
  cm: 900,
  d: 500,
  cd: 400,
  c: 100,
  xc: 90,
  l: 50,
  xl: 40,
  x: 10,
  ix: 9,
  v: 5,
  iv: 4,
  i: 1,
});

/** Writes a number in Roman numerals: 14 becomes "xiv". */
function toRoman(number: number): string {
  const [numeral, value] = romanNumerals.find(([, value]) => value <= number) ?? [];
  return value ? numeral + toRoman(number - value) : '';
}

/** Writes a number in letters: 1 becomes "a", 26 "z", and 27 "aa". */
const toLetters = (number: number): string =>
  number > 0 ? toLetters(Math.floor((number - 1) / 26)) + String.fromCharCode(97 + ((number - 1) % 26)) : '';

/** Returns the number of an item in its list. The list can begin with another number than 1. */
function numberOf(item: Element): number {
  const list = item.parentElement;
  const items = [...(list?.children ?? [])].filter(({ tagName }) => tagName === item.tagName);
  return Number(item.getAttribute('value') ?? Number(list?.getAttribute('start') ?? 1) + items.indexOf(item));
}

/**
 * Returns the bullet or number in front of a list item, such as "•" or "iv.", or an empty text if the item has none.
 * `type` is the item's `list-style-type` in CSS, such as "disc" or "lower-roman".
 */
export function listMarkerOf(item: Element, type: string): string {
  if (type === 'none' || type.startsWith('disclosure')) return '';
  const isQuotedText = type.startsWith('"');
  if (isQuotedText) return type.slice(1, -1).trim();
  if (bullets[type]) return bullets[type];
  const hasLetters = /alpha|latin/.test(type);
  const formatNumber = type.endsWith('roman') ? toRoman : hasLetters ? toLetters : String;
  const marker = `${formatNumber(numberOf(item))}.`;
  return type.startsWith('upper') ? marker.toUpperCase() : marker;
}
