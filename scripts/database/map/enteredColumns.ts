import { parse } from './parse';
import { canSync, syncTables } from './syncTables';

/** What is deleted there is gone for good: a picture can't come back, and nobody works in another's messages. */
const final: ReadonlySet<string> = new Set(['File', 'Chat', 'Code', 'Language', 'Event']);

/** Whether a record that is deleted on one phone comes back with what was entered on another. */
export const canRestoreDeletedRows = (table: string): boolean => canSync(table) && !final.has(table);

/** Whether people write there. What the app works out itself, or the office notes, is nobody's work. */
export function isUserEntered(table: string, column: string): boolean {
  const { ignore, clientIdColumn } = syncTables[table]!;
  const isNoted = parse.map.traits[column.toLowerCase()]?.by === 'app';
  return !isNoted && !['lastupdated', clientIdColumn, ...ignore].includes(column);
}
