import { formatTimeOfDay } from '#values/time/clock';

/** The ways to answer a question, by the letters that the office can enter instead of these words. */
const kindsByLetter = new Map([
  ['a', 'date'],
  ['b', 'textbox'], // a text of one line
  ['c', 'comments'], // only a note of the office, which needs no answer
  ['d', 'total'], // only a dividing line
  ['e', 'editor'], // a text of several lines
  ['f', 'date & time'],
  ['g', 'time'],
  ['r', 'radio'],
  ['s', 'signature'],
  ['t', 'toggle'],
  ['v', 'valuation'],
  ['y', 'heading'],
]);

/**
 * Returns how a question is answered, such as "radio" or "signature". `cex` is what the office has entered for it: a
 * letter such as "R", a word such as "Radio", or nothing for a list of choices ("combo").
 */
export function getType(cex = ''): string {
  const text = cex.toLowerCase();
  return kindsByLetter.get(text) ?? (text || 'combo');
}

export interface AnswerOption {
  text: string;
  /** Is shown before the answer is stored. */
  warning?: { text: string; button: string };
}

export const comboOptions = (list: string): string[] => (list || 'Yes,No,NA').split(',');

/** Returns the choices of a question with one button for each choice, from a list such as "Yes,No". */
export const radioOptions = (list: string): AnswerOption[] =>
  (list || 'Yes,No').split(',').map((text) => ({ text: text.trim() }));

/**
 * Parses the choices of a question about the value of goods. For example, "Low;High[Call the office|I called]" has the
 * choices "Low" and "High". A tap on "High" shows the warning "Call the office" with the button "I called".
 */
export const valuationOptions = (list: string): AnswerOption[] =>
  (list || 'Yes;No')
    .split(';')
    .filter(Boolean)
    .map((entry) => {
      // "High[warning|button]" becomes "High" and "warning|button]".
      const [, text = '', textInBrackets] = /^([^[]*)(?:\[(.*))?$/s.exec(entry) ?? [];
      if (!textInBrackets) return { text };
      const [, warning = '', button] = /^(.[^|]*)(?:\|(.*))?$/s.exec(textInBrackets.replace(']', '')) ?? [];
      return warning ? { text, warning: { text: warning, button: button || 'Okay' } } : { text };
    });

/** Hides the digits of a credit card that may not be stored: all but the last four, and the whole security code. */
export function maskAnswer(kind: string, text: string): string {
  // Replaces all digits but the last four.
  if (kind === 'credit card no') return text.replace(/\p{Nd}(?=(?:\P{Nd}*\p{Nd}){4})/gu, 'X');
  return kind === 'credit card csc' ? 'X'.repeat(text.length) : text;
}

/**
 * Moves a time to the next quarter of an hour (`direction` is 1) or to the previous one (-1): "10:07" becomes "10:15"
 * or "10:00".
 */
export function stepQuarterHour(time: string, direction: 1 | -1): string {
  const [hours = 0, minutes = 0] = time.split(':').map((part) => Number(part) || 0);
  const quarters = (hours * 60 + minutes) / 15;
  const newQuarters = direction > 0 ? Math.floor(quarters) + 1 : Math.ceil(quarters) - 1;
  return formatTimeOfDay(newQuarters * 15);
}
