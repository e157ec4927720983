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
  /** Is "app" if the app or the server writes the column, and no user enters it. */
  by?: string;
  /** How the values of several users are merged, if they have changed the column at the same time. */
  mergeRule?: string;
  /** The column with the result of a check. This column says who made the check, when or where. */
  resultColumn?: string;
  /** The column with the price in which this tax is included. */
  rateColumn?: string;
}

/**
 * The data map: all tables and columns, with their names on the server. It only contains plain data, so that it can be
 * sent to the worker thread.
 */
export interface DataMap {
  xml: string;
  json: XmlRecord;
  /** The tables with their columns. For each local column, the value is the server's name of it. */
  tables: Record<string, Record<string, string>>;
  indexes: TableIndex[];
  /** The traits of columns, by the name of the column in lower case. */
  traits: Record<string, Traits>;
}

/** Returns a child element, or an empty object if there is none or if there are several. */
const childOf = (record: XmlRecord, name: string): XmlRecord => (isXmlRecord(record[name]) ? record[name] : {});

/**
 * Returns the name and the text of each child of an XML element. Children that are empty, repeated or nested are left
 * out.
 */
function childTextsOf(element: XmlRecord): [name: string, text: string][] {
  return Object.entries(element).flatMap(([name, child]) =>
    isXmlRecord(child) && typeof child['#text'] === 'string' ? [[name, child['#text']]] : [],
  );
}

/** Returns the elements that describe the tables, by the name of the table. */
const tableElementsOf = (tree: XmlRecord): XmlRecord => childOf(childOf(tree, 'DataMap'), 'Table');

/**
 * Returns the columns of a table, each as a pair of the server's name and the local name. The element `Id` has the name
 * of the table itself.
 */
function columnPairsOf(tableElement: XmlRecord): [serverName: string, column: string][] {
  return childTextsOf(tableElement).filter(([elementName]) => elementName !== 'Id');
}

/** Returns the tables of the data map. For each local column of a table, the value is the server's name of it. */
function tablesFromJson(tree: XmlRecord): DataMap['tables'] {
  const serverNamesOf = (tableElement: XmlRecord) =>
    Object.fromEntries(columnPairsOf(tableElement).map(([serverName, column]) => [column, serverName]));
  return Object.fromEntries(
    Object.entries(tableElementsOf(tree)).map(([name, element]) => [name, serverNamesOf(element as XmlRecord)]),
  );
}

/** Returns the database indexes that the data map describes. A single `Index` element isn't parsed as a list. */
function indexesFromJson(tree: XmlRecord): TableIndex[] {
  const indexElements = [childOf(tree, 'DataMap').Index ?? []].flat().filter(isXmlRecord);
  return indexElements.map((element) => Object.fromEntries(childTextsOf(element)) as unknown as TableIndex);
}

/**
 * Returns the attributes that some columns have in the data map, by the name of the column. They say for example who
 * writes a column, or how the values of several users are merged.
 */
function parseTraits(tree: XmlRecord): DataMap['traits'] {
  const traits: DataMap['traits'] = {};
  const tableElements = Object.values(tableElementsOf(tree)) as XmlRecord[];
  const columnElements = tableElements.flatMap((element) => Object.values(element).filter(isXmlRecord));
  for (const element of columnElements) {
    const {
      '#text': column,
      '@by': writtenBy,
      '@joined': mergeRule,
      '@result': resultColumn,
      '@rate': rateColumn,
    } = element;
    const hasTraits = writtenBy || mergeRule || resultColumn || rateColumn;
    if (hasTraits)
      traits[String(column).toLowerCase()] = { by: writtenBy, mergeRule, resultColumn, rateColumn } as Traits;
  }
  return traits;
}

/** Parses the text of `xml/datamap.xml`. Throws an error if it isn't valid XML. */
export function parseDataMap(xml: string): DataMap {
  const tree = json.xmlToJson(xml, true); // the second argument lets tables be found by their names
  return {
    xml,
    json: tree,
    tables: tablesFromJson(tree),
    indexes: indexesFromJson(tree),
    traits: parseTraits(tree),
  };
}

/**
 * Returns the columns of a table, each as a pair of the server's name and the local name, in the order of the data map.
 * If the server has a column under several names, all of them are returned. `DataMap.tables` only has one of them.
 */
export function elementColumnPairs(map: DataMap, table: string): [serverName: string, column: string][] {
  return columnPairsOf(childOf(tableElementsOf(map.json), table));
}

/**
 * Removes all properties from a received row that aren't columns of its table, and returns the row. Reference data,
 * translations, messages and check results aren't changed: `translateTableName` returns the server's names of their
 * tables, such as "CodesTable", which the data map doesn't list.
 */
export function checkFields<R extends object>({ tables }: DataMap, row: R, table: string): R {
  const columns = tables[translateTableName(table)];
  if (!columns) return row;
  for (const property of Object.keys(row)) {
    if (property !== 'tableID' && !Object.hasOwn(columns, property)) delete row[property as keyof R];
  }
  return row;
}

/**
 * The data map describes the tables and columns that are exchanged with the server. Returns a copy in which the local
 * row ID is a column of each synchronised table. With this map, the row ID is sent to the server with each row.
 */
export function includeRowIds(map: DataMap): DataMap {
  const tables = Object.entries(tableElementsOf(map.json)).map(([name, table]) => [
    name,
    canSync(name) ? { ...(table as XmlRecord), tableID: { '#text': 'tableID' } } : table,
  ]);
  const root = { ...childOf(map.json, 'DataMap'), Table: Object.fromEntries(tables) };
  return { ...map, json: { ...map.json, DataMap: root } };
}
