import { formatTimeOfDay } from '#values/time/clock';

/** The office can enter these letters instead of the words. */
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

/** Returns how a question is answered, such as "radio" or "signature". */
export function getType(cex = ''): string {
  const text = cex.toLowerCase();
  return kindsByLetter.get(text) ?? (text || 'combo');
}

export interface AnswerOption {
  text: string;
  /** Shown before the answer is stored. */
  warning?: { text: string; button: string };
}

export const comboOptions = (list: string): string[] => (list || 'Yes,No,NA').split(',');

export const radioOptions = (list: string): AnswerOption[] =>
  (list || 'Yes,No').split(',').map((text) => ({ text: text.trim() }));

/**
 * "Low;High[Call the office|I called]" has the choices "Low" and "High". A tap on "High" shows the warning "Call the
 * office" with the button "I called".
 */
export const valuationOptions = (list: string): AnswerOption[] =>
  (list || 'Yes;No')
    .split(';')
    .filter(Boolean)
    .map((entry) => {
      const [, text = '', textInBrackets] = /^([^[]*)(?:\[(.*))?$/s.exec(entry) ?? [];
      if (!textInBrackets) return { text };
      const [, warning = '', button] = /^(.[^|]*)(?:\|(.*))?$/s.exec(textInBrackets.replace(']', '')) ?? [];
      return warning ? { text, warning: { text: warning, button: button || 'Okay' } } : { text };
    });

/** Hides the digits of a credit card that may not be stored: all but the last four, and the whole security code. */
export function maskAnswer(kind: string, text: string): string {
  if (kind === 'credit card no') return text.replace(/\p{Nd}(?=(?:\P{Nd}*\p{Nd}){4})/gu, 'X');
  return kind === 'credit card csc' ? 'X'.repeat(text.length) : text;
}

/** "10:07" becomes "10:15" or, with the direction -1, "10:00". */
export function stepQuarterHour(time: string, direction: 1 | -1): string {
  const [hours = 0, minutes = 0] = time.split(':').map((part) => Number(part) || 0);
  const quarters = (hours * 60 + minutes) / 15;
  const newQuarters = direction > 0 ? Math.floor(quarters) + 1 : Math.ceil(quarters) - 1;
  return formatTimeOfDay(newQuarters * 15);
}
