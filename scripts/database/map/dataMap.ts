import { isXmlRecord, json, type XmlRecord } from '#libs/json';
import { canSync, translateTableName } from './syncTables';

/** An index of a local table. Its name in the database is `Table_Id`, such as "Remcost_Type". */
export interface TableIndex {
  Id: string;
  Table: string;
  /** The names of the columns, with commas between them. */
  Fields: string;
}

/** What the data map says about a column, beside its name. */
interface Traits {
  /** Is "app" if the app or the office writes the column, and no user enters it. */
  by?: string;
  /** How the values of several users are merged, if they have changed the column at the same time. */
  mergeRule?: string;
  /** The column with the result of a check. This column says who made the check, when or where. */
  resultColumn?: string;
  /** The column with the price in which this tax is included. */
  rateColumn?: string;
}

/**
 * The data map: all tables and columns, with their names at the office. It only contains plain data, so that it can be
 * sent to the worker thread.
 */
export interface DataMap {
  xml: string;
  json: XmlRecord;
  /** The tables with their columns. For each local column, the value is the office's name of it. */
  tables: Record<string, Record<string, string>>;
  indexes: TableIndex[];
  /** The traits of columns, by the name of the column in lower case. */
  traits: Record<string, Traits>;
}

/** Returns a child element, or an empty object if there is none or if there are several. */
const childOf = (record: XmlRecord, name: string): XmlRecord => (isXmlRecord(record[name]) ? record[name] : {});

/** Returns the name and the text of each child element. Elements that are empty, repeated or nested are left out. */
const childTextsOf = (record: XmlRecord): [name: string, text: string][] =>
  Object.entries(record).flatMap(([name, child]) =>
    isXmlRecord(child) && typeof child['#text'] === 'string' ? [[name, child['#text']]] : [],
  );

/** Returns the elements that describe the tables, by the name of the table. */
const tableElementsOf = (tree: XmlRecord): XmlRecord => childOf(childOf(tree, 'DataMap'), 'Table');

/** Returns the office's name and the local name of each column of a table. */
const columnPairsOf = (table: XmlRecord): [element: string, column: string][] =>
  childTextsOf(table).filter(([element]) => element !== 'Id');

const parseTables = (tree: XmlRecord): DataMap['tables'] =>
  Object.fromEntries(
    Object.entries(tableElementsOf(tree)).map(([name, table]) => [
      name,
      Object.fromEntries(columnPairsOf(table as XmlRecord).map(([element, column]) => [column, element])),
    ]),
  );

const parseIndexes = (tree: XmlRecord): TableIndex[] =>
  [childOf(tree, 'DataMap').Index ?? []]
    .flat()
    .filter(isXmlRecord)
    .map((index) => Object.fromEntries(childTextsOf(index)) as unknown as TableIndex);

/** Returns what the data map says about columns beside their names. Most columns have nothing else. */
function parseTraits(tree: XmlRecord): DataMap['traits'] {
  const columns = Object.values(tableElementsOf(tree)).flatMap((table) =>
    Object.values(table as XmlRecord).filter(isXmlRecord),
  );
  return Object.fromEntries(
    columns.flatMap(
      ({ '#text': name, '@by': by, '@joined': mergeRule, '@result': resultColumn, '@rate': rateColumn }) =>
        by || mergeRule || resultColumn || rateColumn
          ? [[String(name).toLowerCase(), { by, mergeRule, resultColumn, rateColumn } as Traits]]
          : [],
    ),
  );
}

/** Parses the text of `xml/datamap.xml`. Throws an error if it isn't valid XML. */
export function parseDataMap(xml: string): DataMap {
  const tree = json.xmlToJson(xml, true);
  return {
    xml,
    json: tree,
    tables: parseTables(tree),
    indexes: parseIndexes(tree),
    traits: parseTraits(tree),
  };
}

/**
 * Returns the office's names of all columns of a table, each with the local column, in the order of the data map. If a
 * column has several names at the office, all are returned. `tables` only has one of them.
 */
export const elementColumnPairs = (map: DataMap, table: string): [element: string, column: string][] =>
  columnPairsOf(childOf(tableElementsOf(map.json), table));

/**
 * Removes everything from a received row that isn't a column of its table. Rows of tables that have another name in the
 * data map, such as codes and messages, aren't changed.
 */
export function checkFields<R extends object>({ tables }: DataMap, row: R, table: string): R {
  const columns = tables[translateTableName(table)];
  if (!columns) return row;
  for (const key of Object.keys(row)) {
    if (key !== 'tableID' && !Object.hasOwn(columns, key)) delete row[key as keyof R];
  }
  return row;
}

/** Returns a copy of the map in which the local row ID is a column, so that it is sent to the office with each row. */
export function includeRowIds(map: DataMap): DataMap {
  const tables = Object.entries(tableElementsOf(map.json)).map(([name, table]) => [
    name,
    canSync(name) ? { ...(table as XmlRecord), tableID: { '#text': 'tableID' } } : table,
  ]);
  const root = { ...childOf(map.json, 'DataMap'), Table: Object.fromEntries(tables) };
  return { ...map, json: { ...map.json, DataMap: root } };
}
