import type { SqlFile, Statement } from '#device/sql/sql';
import { storage } from '#device/storage';
import { events } from '#session/events';
import { digest } from '#values/text/digest';
import { localTables } from '../map/columns';
import type { TableIndex } from '../map/dataMap';
import { fileIndex } from '../map/fileIndex';
import { itemIndexes } from '../map/itemIndexes';
import { parse } from '../map/parse';
import { storageOptionsOf } from './storageOptions';

/*
 * Creates the tables, columns and indexes of a database file. They are described in `xml/datamap.xml`. When a new
 * version of the app has more of them, they are added to the existing files.
 */

declare module '#session/events' {
  interface AppEvents {
    /** A database is about to be created or extended, which takes a moment. */
    databaseConfiguring: undefined;
  }
}

/**
 * On a full device, some storage is reserved for transactions that delete rows. With this statement, a transaction may
 * use it as well, although nothing is deleted. This is for what users need to sign in and send their changes: the
 * tables of a new version, and their own settings.
 */
export const reserveAccessStatement: Statement = { sql: 'DELETE FROM Code WHERE FALSE' };

/** An entry of the change log needs the ID of its row (`sid`), so that a change of a missing row fails. */
const isRequired = (table: string, column: string): boolean => table === 'Sync' && column === 'sid';

function columnDefinition(table: string, column: string): string {
  return `${column} TEXT ${isRequired(table, column) ? 'NOT NULL ' : ''}DEFAULT ''`;
}

/**
 * With AUTOINCREMENT, the ID of a deleted row is never given to another one. Otherwise, a late reply of the server
 * about the deleted row would be stored in the wrong row. `sqlite_sequence` has the highest ID that was used in each
 * table. Its entry is created now, because the app reserves IDs there before it inserts the first row.
 */
function prepareTable(table: string, columns: Iterable<string>): Statement[] {
  const definitions = [...columns].map((column) => columnDefinition(table, column)).join(', ');
  return [
    { sql: `CREATE TABLE ${table} (tableID INTEGER PRIMARY KEY AUTOINCREMENT, ${definitions})` },
    { sql: 'INSERT INTO sqlite_sequence (name, seq) VALUES (?, 0)', values: [table] },
  ];
}

const prepareMissingColumns = (
  table: string,
  columns: Iterable<string>,
  existingColumns: ReadonlySet<string>,
): Statement[] =>
  [...columns]
    .filter((column) => !existingColumns.has(column.toLowerCase()))
    .map((column) => ({ sql: `ALTER TABLE ${table} ADD COLUMN ${columnDefinition(table, column)}` }));

/** An existing index is replaced, because an older version of the app may have given it other columns. */
const prepareIndex = ({ Id, Table, Fields, Where }: TableIndex & { Where?: string }): Statement[] => [
  { sql: `DROP INDEX IF EXISTS ${Table}_${Id}` },
  { sql: `CREATE INDEX ${Table}_${Id} ON ${Table} (${Fields})${Where ? ` WHERE ${Where}` : ''}` },
];

/** The columns are in lower case. */
type ColumnsByTable = ReadonlyMap<string, ReadonlySet<string>>;

async function readExistingColumns(file: SqlFile): Promise<ColumnsByTable> {
  const columnsByTable = new Map<string, Set<string>>();
  const [result] = await file.run([
    {
      sql: `SELECT master.name AS name, info.name AS field
        FROM sqlite_master AS master JOIN pragma_table_info(master.name) AS info WHERE master.type = 'table'`,
    },
  ]);
  for (const { name: table, field: column } of result?.rows ?? []) {
    const columns = columnsByTable.get(String(table)) ?? new Set();
    columnsByTable.set(String(table), columns.add(String(column).toLowerCase()));
  }
  return columnsByTable;
}

function prepareSchema(existingColumns: ColumnsByTable): Statement[] {
  const tableStatements = [...localTables()].flatMap(([table, columns]) => {
    const columnsInFile = existingColumns.get(table);
    return [
      ...(columnsInFile
        ? prepareMissingColumns(table, columns.values(), columnsInFile)
        : prepareTable(table, columns.values())),
      ...prepareIndex({ Id: 'tableID', Table: table, Fields: 'tableID' }),
    ];
  });
  return [...tableStatements, ...[...parse.map.indexes, ...itemIndexes, fileIndex].flatMap(prepareIndex)];
}

const getSchemaFingerprint = (): Promise<string> => digest(JSON.stringify(prepareSchema(new Map())));

/** A file that was lost is created again without tables, but its fingerprint is still stored. */
async function hasTables(file: SqlFile): Promise<boolean> {
  const [result] = await file.run([{ sql: "SELECT name FROM sqlite_master WHERE name = 'Sync'" }]);
  return !!result?.rows.length;
}

export async function buildSchema(file: SqlFile, alias: string): Promise<void> {
  const fingerprintKey = `${alias}dbSchema`;
  const fingerprint = await getSchemaFingerprint();
  if (storage.get(fingerprintKey) === fingerprint && (await hasTables(file))) return;
  events.emit('databaseConfiguring');
  const statements = [...prepareSchema(await readExistingColumns(file)), reserveAccessStatement];
  await file.run(statements, storageOptionsOf(statements));
  storage.set(fingerprintKey, fingerprint);
}
