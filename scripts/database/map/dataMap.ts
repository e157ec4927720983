import { isXmlRecord, json, type XmlRecord } from '#libs/json';
import { canSync, translateTableName } from './syncTables';

/** An index of a local table; its name in the database is `Table_Id`. */
export interface TableIndex {
  Id: string;
  Table: string;
  /** Column names with commas between. */
  Fields: string;
}

/** What the map says of a column beside its name; its first lines tell what each word means. */
interface Traits {
  by?: string;
  mergeRule?: string;
}

/** The data map in its loaded form: plain data that can be sent to a worker. */
export interface DataMap {
  xml: string;
  json: XmlRecord;
  /** Map table → local column → element under which the office knows it. */
  tables: Record<string, Record<string, string>>;
  indexes: TableIndex[];
  /** By the name of the column in small letters. */
  traits: Record<string, Traits>;
}

const child = (record: XmlRecord, name: string): XmlRecord => (isXmlRecord(record[name]) ? record[name] : {});

/** The children that stand for something: an empty, repeated or nested element does not. */
const texts = (record: XmlRecord): [name: string, text: string][] =>
  Object.entries(record).flatMap(([name, member]) =>
    isXmlRecord(member) && typeof member['#text'] === 'string' ? [[name, member['#text']]] : [],
  );

const mapTables = (tree: XmlRecord): XmlRecord => child(child(tree, 'DataMap'), 'Table');

const columnPairs = (table: XmlRecord): [element: string, column: string][] =>
  texts(table).filter(([element]) => element !== 'Id');

const tablesFromJson = (tree: XmlRecord): DataMap['tables'] =>
  Object.fromEntries(
    Object.entries(mapTables(tree)).map(([name, table]) => [
      name,
      Object.fromEntries(columnPairs(table as XmlRecord).map(([element, column]) => [column, element])),
    ]),
  );

const indexesFromJson = (tree: XmlRecord): TableIndex[] =>
  [child(tree, 'DataMap').Index ?? []]
    .flat()
    .filter(isXmlRecord)
    .map((index) => Object.fromEntries(texts(index)) as unknown as TableIndex);

function traitsFromJson(tree: XmlRecord): DataMap['traits'] {
  const columns = Object.values(mapTables(tree)).flatMap((table) =>
    Object.values(table as XmlRecord).filter(isXmlRecord),
  );
  const told = columns.flatMap(({ '#text': name, '@by': by, '@joined': joined }) =>
    by || joined ? [[String(name).toLowerCase(), { by, mergeRule: joined } as Traits]] : [],
  );
  return Object.fromEntries(told);
}

/** Reads the text of `xml/datamap.xml`; throws when it is not well-formed. */
export function parseDataMap(xml: string): DataMap {
  const tree = json.xmlToJson(xml, true);
  return {
    xml,
    json: tree,
    tables: tablesFromJson(tree),
    indexes: indexesFromJson(tree),
    traits: traitsFromJson(tree),
  };
}

/**
 * Every element of a map table with the column it stands for, in the order of the map.
 * Unlike `tables`, it has all the elements of a column that travels under several.
 */
export const elementColumnPairs = (map: DataMap, table: string): [element: string, column: string][] =>
  columnPairs(child(mapTables(map.json), table));

/** Takes out of a received row what is no column of the map table it came under; codes and messages stay whole. */
export function checkFields<R extends object>({ tables }: DataMap, row: R, table: string): R {
  const columns = tables[translateTableName(table)];
  if (!columns) return row;
  for (const key of Object.keys(row)) {
    if (key !== 'tableID' && !Object.hasOwn(columns, key)) delete row[key as keyof R];
  }
  return row;
}

/** The same map, in which the row id of the device is among the columns that travel. */
export function includeRowIds(map: DataMap): DataMap {
  const tables = Object.entries(mapTables(map.json)).map(([name, table]) => [
    name,
    canSync(name) ? { ...(table as XmlRecord), tableID: { '#text': 'tableID' } } : table,
  ]);
  const root = { ...child(map.json, 'DataMap'), Table: Object.fromEntries(tables) };
  return { ...map, json: { ...map.json, DataMap: root } };
}
