import { isReceipt, mergeReceipts } from '../account/paymentReceipt';
import { mergeUnmatchedScans } from './unmatchedScans';

/*
 * Three-way merges for the columns of a diary entry that both this device (`local`) and the office (`remote`) have
 * changed since they had the same text (`base`).
 */

export const splitNames = (list: string): string[] => list.split(',').flatMap((name) => name.trim() || []);

/**
 * Merges a list of names: a name that either side has added is in the result, and a name that either side has removed
 * is not.
 */
export function mergeNames(base: string, local: string, remote: string): string {
  const [baseNames, localNames, remoteNames] = [base, local, remote].map(splitNames) as [string[], string[], string[]];
  const keptRemoteNames = remoteNames.filter((name) => localNames.includes(name) || !baseNames.includes(name));
  const addedLocalNames = localNames.filter((name) => !baseNames.includes(name));
  return [...new Set([...keptRemoteNames, ...addedLocalNames])].join(',');
}

/**
 * Merges whether an entry is started ("S") or completed ("Y"). If a colleague has completed it, starting it here
 * doesn't change that. Only a user who has seen it as completed can reopen it.
 */
export const mergeDiaryStatus = (base: string, local: string, remote: string): string =>
  local === 'S' && base !== 'Y' && remote === 'Y' ? remote : local;

/**
 * Merges the debrief of an entry, which holds either the receipt of a payment, or the scanned codes that matched no
 * item.
 */
export const mergeDebriefs = (...texts: [base: string, local: string, remote: string]): string =>
  isReceipt(texts[1]) ? mergeReceipts(...texts) : mergeUnmatchedScans(...texts);
