import { formatTimeOfDay } from '#values/time/clock';

const letters = new Map([
  ['a', 'date'],
  ['b', 'textbox'],
  ['c', 'comments'],
  ['d', 'total'],
  ['e', 'editor'],
  ['f', 'date & time'],
  ['g', 'time'],
  ['r', 'radio'],
  ['s', 'signature'],
  ['t', 'toggle'],
  ['v', 'valuation'],
  ['y', 'heading'],
]);

/** The kind of answer that a question's `cex` names, by a letter or by a word. */
export function getType(cex = ''): string {
  const text = cex.toLowerCase();
  return letters.get(text) ?? (text || 'combo');
}

export interface AnswerOption {
  text: string;
  warning?: { text: string; button: string };
}

export const comboOptions = (list: string): string[] => (list || 'Yes,No,NA').split(',');

export const radioOptions = (list: string): AnswerOption[] =>
  (list || 'Yes,No').split(',').map((text) => ({ text: text.trim() }));

/** Reads "Low;High[Call the office|I called]". */
export const valuationOptions = (list: string): AnswerOption[] =>
  (list || 'Yes;No')
    .split(';')
    .filter(Boolean)
    .map((entry) => {
      const [, text = '', note] = /^([^[]*)(?:\[(.*))?$/s.exec(entry) ?? [];
      if (!note) return { text };
      const [, warning = '', button] = /^(.[^|]*)(?:\|(.*))?$/s.exec(note.replace(']', '')) ?? [];
      return warning ? { text, warning: { text: warning, button: button || 'Okay' } } : { text };
    });

/** What may be kept of an answer: of a card its last four digits, of its security code nothing. */
export function maskAnswer(kind: string, text: string): string {
  if (kind === 'credit card no') return text.replace(/\p{Nd}(?=(?:\P{Nd}*\p{Nd}){4})/gu, 'X');
  return kind === 'credit card csc' ? 'X'.repeat(text.length) : text;
}

/** The next quarter of an hour after or before an "HH:mm". */
export function stepQuarterHour(time: string, way: 1 | -1): string {
  const [hours = 0, minutes = 0] = time.split(':').map((part) => Number(part) || 0);
  const quarters = (hours * 60 + minutes) / 15;
  return formatTimeOfDay((way > 0 ? Math.floor(quarters) + 1 : Math.ceil(quarters) - 1) * 15);
}
