/** The text has a decimal point, never a comma. */
export interface KeypadEntry {
  text: string;
  /** The next digit replaces the old number. */
  isUntouched: boolean;
}

export type KeypadKey =
  '0' | '1' | '2' | '3' | '4' | '5' | '6' | '7' | '8' | '9' | '.' | 'clear' | 'erase' | 'sign' | 'up' | 'down';

/** "5" becomes "6", and "2.5" becomes "2.6". The smallest step is 0.01. */
function step(text: string, direction: 1 | -1): string {
  const decimals = Math.min(text.split('.')[1]?.length ?? 0, 2);
  const scale = 10 ** decimals;
  return (Math.round((Number.parseFloat(text) || 0) * scale + direction) / scale).toFixed(decimals);
}

/** The point may separate thousands, such as in "1.200". */
const POSSIBLE_THOUSANDS = /^-?[1-9]\d{0,2}\.\d{3}$/;

function getNewText({ text, isUntouched }: KeypadEntry, key: KeypadKey): string {
  if (key === 'clear') return '';
  if (key === 'erase') return text.slice(0, -1);
  if (key === 'sign') return text.includes('-') ? text.replace('-', '') : `-${text}`;
  if (key === 'up' || key === 'down') return step(text, key === 'up' ? 1 : -1);
  if (isUntouched) return key;
  const isSecondPoint = key === '.' && text.includes('.');
  if (!isSecondPoint) return text + key;
  // The user may have typed the first point to separate the thousands: with "1.200.50", they mean 1200.50.
  return POSSIBLE_THOUSANDS.test(text) ? `${text.replace('.', '')}.` : text;
}

export const pressKey = (entry: KeypadEntry, key: KeypadKey): KeypadEntry => ({
  text: getNewText(entry, key),
  isUntouched: false,
});

/** Returns an empty text if there are no digits, such as after a single "-" or ".". */
export const enteredNumberOf = ({ text }: KeypadEntry): string => (/^-?\.?$/.test(text) ? '' : text.replace(/\.$/, ''));

/** Whether a value has decimals, or isn't a number. */
export const isDec = (value: unknown): boolean => Number(value) % 1 !== 0;
