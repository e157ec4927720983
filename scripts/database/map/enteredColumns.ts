import { parse } from './parse';
import { canSync, syncTables } from './syncTables';

/**
 * Deleted rows of these tables never come back. For example, the content of a deleted photo is lost, and messages
 * aren't shared with colleagues.
 */
const tablesWithoutRestore: ReadonlySet<string> = new Set(['File', 'Chat', 'Code', 'Language', 'Event']);

/** Whether a deleted row comes back if a colleague has entered something in it on another phone. */
export const canRestoreDeletedRows = (table: string): boolean => canSync(table) && !tablesWithoutRestore.has(table);

export function isUserEntered(table: string, column: string): boolean {
  const { ignore, clientIdColumn } = syncTables[table]!;
  const isWrittenByApp = parse.map.traits[column.toLowerCase()]?.by === 'app';
  return !isWrittenByApp && !['lastupdated', clientIdColumn, ...ignore].includes(column);
}
