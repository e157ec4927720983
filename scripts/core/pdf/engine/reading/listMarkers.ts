/**
 * Turns a list item and its CSS `list-style-type` into the text drawn in front of it. Hidden
 * markers, quoted texts and bullets return first. Otherwise the item's number is worked out from
 * the DOM, formatted in lower case and ended with a full stop.
 */
const bullets: Record<string, string> = { disc: '•', circle: '◦', square: '▪' };

/** The highest first. */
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

/**
 * Takes the largest value that fits and repeats with the rest: 14 gives "x", then 4 gives "iv". At
 * zero nothing fits, which ends the recursion.
 */
function toRoman(number: number): string {
  const [numeral, value] = romanNumerals.find(([, value]) => value <= number) ?? [];
  return value ? numeral + toRoman(number - value) : '';
}

/** 1 becomes "a", 26 "z", and 27 "aa". */
const toLetters = (number: number): string =>
  number > 0 ? toLetters(Math.floor((number - 1) / 26)) + String.fromCharCode(97 + ((number - 1) % 26)) : '';

function numberOf(item: Element): number {
  const list = item.parentElement;
  const items = [...(list?.children ?? [])].filter(({ tagName }) => tagName === item.tagName);
  // The item's own `value` wins. Otherwise the third item of a list with `start="5"` gets 5 + 2 =
  // 7.
  return Number(item.getAttribute('value') ?? Number(list?.getAttribute('start') ?? 1) + items.indexOf(item));
}

/** `type` is the CSS `list-style-type`, such as "lower-roman". Returns an empty text if there is no marker. */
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
