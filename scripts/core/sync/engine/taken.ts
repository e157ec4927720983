import { isCode } from '#database/files/files';
import type { ReceivedTables } from '../receiving/reply';
import type { ChangeRow } from '../sending/changes';
import { foldChanges, type RecordChange } from '../sending/records';
import { verdictOf } from '../wire/verdict';

/** Whoever takes in a new record gives it a key, and says which. */
const isOwedKey = ({ table, status }: RecordChange): boolean => status === 'A' && table !== 'Event' && !isCode(table);

/**
 * Whether the office has what was sent: it says "TRUE", or answers with rows, and errors beside them are remarks.
 * Nothing but errors is a refusal. Nothing at all may be an answer to mere changes, as no news, but not to new records.
 */
export function isTaken(rows: readonly ChangeRow[], text: string, updates: ReceivedTables): boolean {
  const { Tavu_Error: errors = [], ...tables } = updates;
  const isAnswered = verdictOf(text).word === 'TRUE' || Object.values(tables).some(({ length }) => length);
  return !rows.length || isAnswered || !(errors.length || foldChanges(rows).some(isOwedKey));
}
