import { database } from '#database/database';
import type { Diary } from '#database/rows';
import { storage } from '#device/storage';
import { current } from '#session/current';
import { isReceipt, mergeReceipts } from '../account/paymentReceipt';
import { mergeDebriefs } from './unmatchedScans';

/*
 * Several people add to these cells of an entry: its crew, its vehicles, the codes that matched nothing, the receipt of a payment, and how far it has come. While a change
 * of one waits to be sent, the device keeps what it said before: what was added here, and what by a colleague, can then
 * be told apart.
 */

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

const merges = {
  ddcompleted: mergeStatus,
  ddlabact: mergeNames,
  ddvehact: mergeNames,
  dddebrief: (...texts: [before: string, own: string, theirs: string]) =>
    texts.every(isReceipt) ? mergeReceipts(...texts) : mergeDebriefs(...texts),
};

export type SharedCell = keyof typeof merges;

export const sharedCells = Object.keys(merges) as SharedCell[];

const keyOf = (id: number, cell: SharedCell): string => `shared/${current.sync.username}/${id}/${cell}`;

export const keepBefore = (id: number, cell: SharedCell, text: string): void => storage.set(keyOf(id, cell), text);
/** What the cell said before the change that waits, where that was noted. */
export const textBefore = (id: number, cell: SharedCell): string | null => storage.get(keyOf(id, cell));
export const forgetBefore = (id: number, cell: SharedCell): void => storage.remove(keyOf(id, cell));

/** What the cell says with the changes of both sides; as it is here when nobody has noted what it was before. */
export function merged(id: number, cell: SharedCell, own: string, theirs: string): string {
  const before = textBefore(id, cell);
  return before === null ? own : merges[cell](before, own, theirs);
}

/** To be called with the entries as they are stored, before the user's change of these cells is. */
export async function noteBefore(entries: readonly Diary[], cells: readonly SharedCell[]): Promise<void> {
  const val = entries.map(({ tableID }) => String(tableID));
  const log = await database.q({
    table: 'Sync',
    fields: ['sid', 'sdata'],
    conditions: [
      { name: 'stable', op: 'key', val: 'Diary' },
      { name: 'sid', op: 'in', val },
    ],
  });
  for (const entry of entries) {
    const waiting = log.filter(({ sid }) => Number(sid) === entry.tableID).flatMap(({ sdata }) => sdata.split(','));
    for (const cell of cells) if (!waiting.includes(cell)) keepBefore(entry.tableID, cell, entry[cell]);
  }
}
