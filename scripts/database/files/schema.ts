import type { SqlFile, Statement } from '#device/sql/sql';
import { storage } from '#device/storage';
import { events } from '#session/events';
import { digest } from '#values/text/digest';
import { localTables } from '../map/columns';
import type { TableIndex } from '../map/dataMap';
import { fileIndex } from '../map/fileIndex';
import { itemIndexes } from '../map/itemIndexes';
import { parse } from '../map/parse';

declare module '#session/events' {
  interface AppEvents {
    /** A database is about to be built or extended, which takes a moment. */
    databaseConfiguring: undefined;
  }
}

/**
 * What deletes may use the room that is put by for a full device. With this, so may what a user can't come in without, to
 * send what waits: the tables of a new version, and the few codes that he brings along.
 */
export const reserveAccessStatement: Statement = { sql: 'DELETE FROM Code WHERE FALSE' };

/** A log row must name its row: a change to a row that is gone fails instead of vanishing. */
const isRequired = (table: string, column: string): boolean => table === 'Sync' && column === 'sid';

const columnText = (table: string, column: string): string =>
  `${column} TEXT ${isRequired(table, column) ? 'NOT NULL ' : ''}DEFAULT ''`;

/** AUTOINCREMENT: a row id that was used once never names another row, however late an answer about it comes. */
const newTable = (table: string, columns: Iterable<string>): Statement[] => [
  {
    sql: `CREATE TABLE ${table} (tableID INTEGER PRIMARY KEY AUTOINCREMENT, ${[...columns]
      .map((column) => columnText(table, column))
      .join(', ')})`,
  },
  { sql: 'INSERT INTO sqlite_sequence (name, seq) VALUES (?, 0)', values: [table] },
];

const newColumns = (table: string, columns: Iterable<string>, known: ReadonlySet<string>): Statement[] =>
  [...columns]
    .filter((column) => !known.has(column.toLowerCase()))
    .map((column) => ({ sql: `ALTER TABLE ${table} ADD COLUMN ${columnText(table, column)}` }));

/** Made anew each time: an index of an older version may have had other columns. */
const index = ({ Id, Table, Fields, Where }: TableIndex & { Where?: string }): Statement[] => [
  { sql: `DROP INDEX IF EXISTS ${Table}_${Id}` },
  { sql: `CREATE INDEX ${Table}_${Id} ON ${Table} (${Fields})${Where ? ` WHERE ${Where}` : ''}` },
];

/** The columns of each table that a file has, in lower case. */
type Known = ReadonlyMap<string, ReadonlySet<string>>;

async function knownColumns(file: SqlFile): Promise<Known> {
  const known = new Map<string, Set<string>>();
  const [found] = await file.run([
    {
      sql: `SELECT master.name AS name, info.name AS field
        FROM sqlite_master AS master JOIN pragma_table_info(master.name) AS info WHERE master.type = 'table'`,
    },
  ]);
  for (const { name, field } of found?.rows ?? []) {
    const table = known.get(String(name)) ?? new Set();
    known.set(String(name), table.add(String(field).toLowerCase()));
  }
  return known;
}

function buildSteps(known: Known): Statement[] {
  const tables = [...localTables()].flatMap(([table, columns]) => {
    const has = known.get(table);
    return [
      ...(has ? newColumns(table, columns.values(), has) : newTable(table, columns.values())),
      ...index({ Id: 'tableID', Table: table, Fields: 'tableID' }),
    ];
  });
  return [...tables, ...[...parse.map.indexes, ...itemIndexes, fileIndex].flatMap(index)];
}

/** Stands for all that a new file would get, so that a file is built again whenever that changes. */
const fingerprint = (): Promise<string> => digest(JSON.stringify(buildSteps(new Map())));

/** A file that was lost or deleted leaves its fingerprint behind. */
async function isBuilt(file: SqlFile): Promise<boolean> {
  const [found] = await file.run([{ sql: "SELECT name FROM sqlite_master WHERE name = 'Sync'" }]);
  return !!found?.rows.length;
}

/** Adds the tables, columns and indexes that the file lacks, all or none; what is there stays. */
export async function buildSchema(file: SqlFile, alias: string): Promise<void> {
  const key = `${alias}dbSchema`;
  const wanted = await fingerprint();
  if (storage.get(key) === wanted && (await isBuilt(file))) return;
  events.emit('databaseConfiguring');
  await file.run([...buildSteps(await knownColumns(file)), reserveAccessStatement]);
  storage.set(key, wanted);
}
