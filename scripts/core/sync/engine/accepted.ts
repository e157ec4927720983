import { isCode } from '#database/files/files';
import type { ReceivedTables } from '../receiving/reply';
import type { ChangeRow } from '../sending/changes';
import { foldChanges, type RecordChange } from '../sending/records';
import { connect } from '../wire/send';
import { verdictOf } from '../wire/verdict';

/** Whoever takes in a new record gives it a key, and says which. */
const isOwedKey = ({ table, status }: RecordChange): boolean => status === 'A' && table !== 'Event' && !isCode(table);

/** Neither a word nor a row: an office without news answers so, and so does many a gateway. */
export const saysNothing = (text: string, { Tavu_Error, ...tables }: ReceivedTables): boolean =>
  verdictOf(text).word !== 'TRUE' && !Object.values(tables).some(({ length }) => length);

/** Asks whoever answers with nothing for the one word that only the office has. */
export const isOffice = (): Promise<boolean> =>
  connect().then(
    (text) => verdictOf(text).word === 'TRUE',
    () => false,
  );

/**
 * Whether the office has what was sent: it says "TRUE", or answers with rows, and errors beside them are remarks.
 * Nothing but errors is a refusal. Nothing at all may be an answer to mere changes, but not to new records.
 */
export const isAccepted = (rows: readonly ChangeRow[], text: string, updates: ReceivedTables): boolean =>
  !saysNothing(text, updates) || !(updates.Tavu_Error?.length || foldChanges(rows).some(isOwedKey));
