import { isXmlRecord, json, type XmlRecord } from '#libs/json';
import { canSync, translateTableName } from './syncTables';

/** An index of a local table. Its name in the database is `Table_Id`, such as "Remcost_Type". */
export interface TableIndex {
  Id: string;
  Table: string;
  /** The names of the columns, with commas between them. */
  Fields: string;
}

/** The attributes that some columns have in the data map. */
interface Traits {
  /** Is "app" if no user enters the column. */
  by?: string;
  /** How the values of several users are merged, if they have changed the column at the same time. */
  mergeRule?: string;
  /** The column with the result of a check. This column says who made the check, when or where. */
  resultColumn?: string;
  /** The column with the price in which this tax is included. */
  rateColumn?: string;
}

/** All tables and columns, with their names on the server (`xml/datamap.xml`). */
export interface DataMap {
  xml: string;
  json: XmlRecord;
  /** By table and local column: the server's name of the column. */
  tables: Record<string, Record<string, string>>;
  indexes: TableIndex[];
  /** By the name of the column in lower case, whatever its table. */
  traits: Record<string, Traits>;
}

/** Returns an empty object if there is no such child, or if there are several. */
const childOf = (record: XmlRecord, name: string): XmlRecord => (isXmlRecord(record[name]) ? record[name] : {});

/** Leaves out children that are empty, repeated or nested. */
function childTextsOf(element: XmlRecord): [name: string, text: string][] {
  return Object.entries(element).flatMap(([name, child]) =>
    isXmlRecord(child) && typeof child['#text'] === 'string' ? [[name, child['#text']]] : [],
  );
}

const tableElementsOf = (tree: XmlRecord): XmlRecord => childOf(childOf(tree, 'DataMap'), 'Table');

/** The element `Id` has the name of the table itself. */
function columnPairsOf(tableElement: XmlRecord): [serverName: string, column: string][] {
  return childTextsOf(tableElement).filter(([elementName]) => elementName !== 'Id');
}

function tablesFromJson(tree: XmlRecord): DataMap['tables'] {
  const serverNamesOf = (tableElement: XmlRecord) =>
    Object.fromEntries(columnPairsOf(tableElement).map(([serverName, column]) => [column, serverName]));
  return Object.fromEntries(
    Object.entries(tableElementsOf(tree)).map(([name, element]) => [name, serverNamesOf(element as XmlRecord)]),
  );
}

/** A single `Index` element isn't parsed as a list. */
function indexesFromJson(tree: XmlRecord): TableIndex[] {
  const indexElements = [childOf(tree, 'DataMap').Index ?? []].flat().filter(isXmlRecord);
  return indexElements.map((element) => Object.fromEntries(childTextsOf(element)) as unknown as TableIndex);
}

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

/** Throws an error if the text isn't valid XML. */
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
 * Returns the columns in the order of the data map. If the server has a column under several names, all of them are
 * returned, whereas `DataMap.tables` only has one of them.
 */
export function elementColumnPairs(map: DataMap, table: string): [serverName: string, column: string][] {
  return columnPairsOf(childOf(tableElementsOf(map.json), table));
}

/**
 * Removes all properties from the given row that aren't columns of its table. Reference data, translations, messages
 * and check results stay as they are: `translateTableName` returns names such as "CodesTable", which the data map
 * doesn't list.
 */
export function checkFields<R extends object>({ tables }: DataMap, row: R, table: string): R {
  const columns = tables[translateTableName(table)];
  if (!columns) return row;
  for (const property of Object.keys(row)) {
    if (property !== 'tableID' && !Object.hasOwn(columns, property)) delete row[property as keyof R];
  }
  return row;
}

/** With the returned map, the local row ID of each row is sent to the server, too. */
export function includeRowIds(map: DataMap): DataMap {
  const tables = Object.entries(tableElementsOf(map.json)).map(([name, table]) => [
    name,
    canSync(name) ? { ...(table as XmlRecord), tableID: { '#text': 'tableID' } } : table,
  ]);
  const root = { ...childOf(map.json, 'DataMap'), Table: Object.fromEntries(tables) };
  return { ...map, json: { ...map.json, DataMap: root } };
}
