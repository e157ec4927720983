import { parse } from './parse';
import { canSync, syncTables } from './syncTables';

/** What is deleted there is gone for good: a picture can't come back, and nobody works in another's messages. */
const final: ReadonlySet<string> = new Set(['File', 'Chat', 'Code', 'Language', 'Event']);

/** Whether a record that is deleted on one phone comes back with what was entered on another. */
export const keepsWork = (table: string): boolean => canSync(table) && !final.has(table);

/** Whether people write there. What the app works out itself, or the office notes, is nobody's work. */
export function isEntered(table: string, column: string): boolean {
  const { ignore, unique } = syncTables[table]!;
  const isNoted = parse.map.traits[column.toLowerCase()]?.by === 'app';
  return !isNoted && !['lastupdated', unique, ...ignore].includes(column);
}
