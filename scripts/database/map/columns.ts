import type { DataMap } from './dataMap';
import { parse } from './parse';
import { hasTable, translateTableName } from './syncTables';

/** Each local table with its columns, found by their lower-case names. */
type LocalTables = ReadonlyMap<string, ReadonlyMap<string, string>>;

function readLocalTables(map: Pick<DataMap, 'tables'>): LocalTables {
  const tables = new Map<string, Map<string, string>>();
  for (const [name, columns] of Object.entries(map.tables)) {
    const local = hasTable(name) ? name : translateTableName(name);
    const known = tables.get(local) ?? new Map<string, string>();
    tables.set(local, known);
    for (const column of Object.keys(columns)) {
      const key = column.toLowerCase();
      if (key !== 'id' && !known.has(key)) known.set(key, column);
    }
  }
  return tables;
}

let read: { from: DataMap['tables']; tables: LocalTables } | undefined;

export function localTables(): LocalTables {
  if (read?.from !== parse.map.tables) read = { from: parse.map.tables, tables: readLocalTables(parse.map) };
  return read.tables;
}

export function columnsOf(table: string): ReadonlyMap<string, string> {
  const columns = localTables().get(table);
  if (!columns) throw new Error(`There is no table ${table}.`);
  return columns;
}

/** The column as the table writes it. Whatever ends up in the text of a statement has passed through here. */
export function columnOf(table: string, name: string): string {
  const key = name.toLowerCase();
  const columns = columnsOf(table);
  const column = key === 'tableid' ? 'tableID' : columns.get(key);
  if (!column) throw new Error(`${table} has no column ${name}.`);
  return column;
}
