import { isReceipt, mergeReceipts } from '../account/paymentReceipt';
import { mergeScans } from './unmatchedScans';

export const splitNames = (list: string): string[] => list.split(',').flatMap((name) => name.trim() || []);

/** What was added on either side is there, what was taken off is not. */
export function mergeNames(before: string, own: string, theirs: string): string {
  const [known, here, there] = [before, own, theirs].map(splitNames) as [string[], string[], string[]];
  const left = there.filter((name) => here.includes(name) || !known.includes(name));
  return [...new Set([...left, ...here.filter((name) => !known.includes(name))])].join(',');
}

/** Who starts without knowing that a colleague has finished undoes nothing; who has reopened the entry knew. */
export const mergeStatus = (before: string, own: string, theirs: string): string =>
  own === 'S' && before !== 'Y' && theirs === 'Y' ? theirs : own;

/** A debrief holds the receipt of a payment, or the codes that matched nothing. */
export const mergeDebriefs = (...texts: [before: string, own: string, theirs: string]): string =>
  isReceipt(texts[1]) ? mergeReceipts(...texts) : mergeScans(...texts);
