import { isReceipt, mergeReceipts } from '../account/paymentReceipt';
import { mergeDebriefs } from './unmatchedScans';

export const namesIn = (list: string): string[] => list.split(',').flatMap((name) => name.trim() || []);

/** What was added on either side is there, what was taken off is not. */
function mergeNames(before: string, own: string, theirs: string): string {
  const [known, here, there] = [before, own, theirs].map(namesIn) as [string[], string[], string[]];
  const left = there.filter((name) => here.includes(name) || !known.includes(name));
  return [...new Set([...left, ...here.filter((name) => !known.includes(name))])].join(',');
}

/** Who starts without knowing that a colleague has finished undoes nothing; who has reopened the entry knew. */
const mergeStatus = (before: string, own: string, theirs: string): string =>
  own === 'S' && before !== 'Y' && theirs === 'Y' ? theirs : own;

/**
 * The cells of an entry to which several people add: its crew and vehicles, the codes that matched nothing or the receipt of
 * a payment, and how far it has come. Each is joined from what both knew and what each has made of it.
 */
export const sharedCells = {
  ddcompleted: mergeStatus,
  ddlabact: mergeNames,
  ddvehact: mergeNames,
  dddebrief: (...texts: [before: string, own: string, theirs: string]) =>
    texts.every(isReceipt) ? mergeReceipts(...texts) : mergeDebriefs(...texts),
};
