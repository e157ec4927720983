const bullets: Record<string, string> = { disc: '•', circle: '◦', square: '▪' };

const numerals = Object.entries({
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

function roman(number: number): string {
  const [sign, value] = numerals.find(([, value]) => value <= number) ?? [];
  return value ? sign + roman(number - value) : '';
}

const letters = (number: number): string =>
  number > 0 ? letters(Math.floor((number - 1) / 26)) + String.fromCharCode(97 + ((number - 1) % 26)) : '';

function numberOf(item: Element): number {
  const list = item.parentElement;
  const items = [...(list?.children ?? [])].filter(({ tagName }) => tagName === item.tagName);
  return Number(item.getAttribute('value') ?? Number(list?.getAttribute('start') ?? 1) + items.indexOf(item));
}

/** The bullet or number before an item of a list; empty when it has none. */
export function listMarkerOf(item: Element, type: string): string {
  if (type === 'none' || type.startsWith('disclosure')) return '';
  if (type.startsWith('"')) return type.slice(1, -1).trim();
  if (bullets[type]) return bullets[type];
  const write = type.endsWith('roman') ? roman : /alpha|latin/.test(type) ? letters : String;
  const marker = `${write(numberOf(item))}.`;
  return type.startsWith('upper') ? marker.toUpperCase() : marker;
}
