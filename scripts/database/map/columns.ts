import type { DataMap } from './dataMap';
import { parse } from './parse';
import { hasTable, translateTableName } from './syncTables';

/** The columns of each table, by their name in lower case. */
type LocalTables = ReadonlyMap<string, ReadonlyMap<string, string>>;

/**
 * Several tables of the data map may be one table here, which has the columns of all. For example, the items of
 * `Inventory` are in `Remcost`.
 */
function readLocalTables(map: Pick<DataMap, 'tables'>): LocalTables {
  const tables = new Map<string, Map<string, string>>();
  for (const [serverName, columns] of Object.entries(map.tables)) {
    const localName = hasTable(serverName) ? serverName : translateTableName(serverName);
    const localColumns = tables.get(localName) ?? new Map<string, string>();
    tables.set(localName, localColumns);
    for (const column of Object.keys(columns)) {
      const key = column.toLowerCase();
      // Local tables have the row ID `tableID` instead of a column "id".
      if (key !== 'id' && !localColumns.has(key)) localColumns.set(key, column);
    }
  }
  return tables;
}

let cache: { from: DataMap['tables']; tables: LocalTables } | undefined;

export function localTables(): LocalTables {
  if (cache?.from !== parse.map.tables) cache = { from: parse.map.tables, tables: readLocalTables(parse.map) };
  return cache.tables;
}

/** Returns the columns by their name in lower case. Throws an error if there is no such table. */
export function columnsOf(table: string): ReadonlyMap<string, string> {
  const columns = localTables().get(table);
  if (!columns) throw new Error(`There is no table ${table}.`);
  return columns;
}

/**
 * Returns the column in its right spelling, whatever the capitals of `name`. Throws an error if there is no such
 * column, so that nobody can insert SQL of their own.
 */
export function columnOf(table: string, name: string): string {
  const key = name.toLowerCase();
  const columns = columnsOf(table);
  const column = key === 'tableid' ? 'tableID' : columns.get(key);
  if (!column) throw new Error(`${table} has no column ${name}.`);
  return column;
}
