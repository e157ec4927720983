/** What the keypad shows, always with a point, and whether the next digit starts a new number. */
export interface KeypadEntry {
  text: string;
  isFresh: boolean;
}

export type KeypadKey =
  '0' | '1' | '2' | '3' | '4' | '5' | '6' | '7' | '8' | '9' | '.' | 'clear' | 'erase' | 'sign' | 'up' | 'down';

/** Steps by the last decimal that is shown, but by no less than a hundredth. */
function step(text: string, direction: 1 | -1): string {
  const decimals = Math.min(text.split('.')[1]?.length ?? 0, 2);
  const scale = 10 ** decimals;
  return (Math.round((Number.parseFloat(text) || 0) * scale + direction) / scale).toFixed(decimals);
}

function textAfter({ text, isFresh }: KeypadEntry, key: KeypadKey): string {
  if (key === 'clear') return '';
  if (key === 'erase') return text.slice(0, -1);
  if (key === 'sign') return text.includes('-') ? text.replace('-', '') : `-${text}`;
  if (key === 'up' || key === 'down') return step(text, key === 'up' ? 1 : -1);
  if (isFresh) return key;
  if (key !== '.' || !text.includes('.')) return text + key;
  // On a real keyboard the first mark may have parted the thousands, as in "1.200,50".
  return /^-?[1-9]\d{0,2}\.\d{3}$/.test(text) ? `${text.replace('.', '')}.` : text;
}

export const pressKey = (entry: KeypadEntry, key: KeypadKey): KeypadEntry => ({
  text: textAfter(entry, key),
  isFresh: false,
});

/** A sign or a point alone is no number: it answers as an empty box does. */
export const resultOf = ({ text }: KeypadEntry): string => (/^-?\.?$/.test(text) ? '' : text.replace(/\.$/, ''));

/** Whether a value is anything but a whole number. */
export const isDec = (value: unknown): boolean => Number(value) % 1 !== 0;
