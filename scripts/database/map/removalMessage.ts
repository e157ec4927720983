import { escapeXml, wrapXml } from '#libs/xml';
import type { DataMap } from './dataMap';
import { inEnvelope } from './syncMessage';
import { translate } from './syncTables';

type Row = Record<string, unknown>;

/** A row without a status goes as saved, and knows it. */
function writeColumn(row: Row, column: string, element: string): string {
  if (element === 'SyncStatus') row[column] ||= 'S';
  return wrapXml(element, escapeXml(String(row[column] ?? '')));
}

/** A message of one job: its own columns stand directly in `Removal`, the rows of other tables in elements of their own. */
export function createRemovalMessage(map: DataMap, records: Record<string, Row[]>): string {
  const parts = Object.entries(records).flatMap(([name, rows]) => {
    const table = translate(name);
    const elements = map.tables[table] ?? {};
    return rows.map((row) => {
      const content = Object.keys(row).map((column) => writeColumn(row, column, elements[column] ?? column));
      return table === 'Removal' ? content.join('') : wrapXml(name, content.join(''));
    });
  });
  return inEnvelope(wrapXml('Removal', parts.join('')));
}
