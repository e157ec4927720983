import { isReceipt, mergeReceipts } from '../account/paymentReceipt';
import { mergeUnmatchedScans } from './unmatchedScans';

/*
 * Three-way merges for columns of a diary entry that were changed both on this device (`local`) and on the server
 * (`remote`). `base` is the text before both changes.
 */

export const splitNames = (list: string): string[] => list.split(',').flatMap((name) => name.trim() || []);

/**
 * The result has the names that either side has added, without those that either side has removed. A name that the
 * server lists twice stays there twice, because hired workers may share a name.
 */
export function mergeNames(base: string, local: string, remote: string): string {
  const [baseNames, localNames, remoteNames] = [base, local, remote].map(splitNames) as [string[], string[], string[]];
  const keptRemoteNames = remoteNames.filter((name) => localNames.includes(name) || !baseNames.includes(name));
  const addedLocalNames = localNames.filter((name) => !baseNames.includes(name) && !remoteNames.includes(name));
  return [...keptRemoteNames, ...addedLocalNames].join(',');
}

/**
 * If a colleague has completed an entry ("Y") while the user has started it ("S"), the entry stays completed. If it was
 * already completed when the user changed it, the user has reopened it on purpose.
 */
export const mergeDiaryStatus = (base: string, local: string, remote: string): string =>
  local === 'S' && base !== 'Y' && remote === 'Y' ? remote : local;

/** A debrief contains either the receipt of a payment, or the scanned codes that matched no item. */
export const mergeDebriefs = (...texts: [base: string, local: string, remote: string]): string =>
  isReceipt(texts[1]) ? mergeReceipts(...texts) : mergeUnmatchedScans(...texts);
