import { childrenByName, type XmlElement } from '#libs/xml';
import { type DataMap, mapPairs } from './dataMap';
import { openEnvelope } from './syncMessage';
import { hasTable, translate } from './syncTables';

/** Rows by local table; a table without a list takes none. */
export type RowLists = Record<string, Record<string, unknown>[]>;

/** Where the reader stands: the table it fills, and the map table in which it looks elements up. */
interface Place {
  table: string;
  lookup: string;
  /** False for the children of a top element: those may stand under the names of local tables. */
  nested: boolean;
}

/** Fills the lists with the rows of a message that the office wrote. */
export function readOfficeMessage(map: DataMap, xml: string, lists: RowLists): RowLists {
  const columns = new Map<string, Map<string, string>>();
  const columnOf = (table: string, element: string): string | undefined => {
    if (!columns.has(table)) columns.set(table, new Map(mapPairs(map, table)));
    return columns.get(table)?.get(element);
  };

  const addRow = (table: string, element: XmlElement, place: Place): void => {
    const row = {};
    lists[table]?.push(row);
    fill(row, element, place);
  };

  const addGroup = (row: Record<string, unknown>, group: XmlElement, { table }: Place): void => {
    const lookup = table === 'Removal' || table === group.name ? group.name : table + group.name;
    const target = hasTable(lookup) ? lookup : translate(lookup);
    const place = { table: target, lookup, nested: true };
    if (lists[target] && target !== 'Removal') addRow(target, group, place);
    else fill(row, group, place);
  };

  const fill = (row: Record<string, unknown>, element: XmlElement, place: Place): void => {
    for (const [name, found] of childrenByName(element)) {
      const child = found[0]!;
      if (found.length > 1) {
        const list = !place.nested && lists[name] ? name : translate(name);
        if (lists[list]) for (const each of found) addRow(list, each, { table: name, lookup: name, nested: true });
      } else if (child.children.length) {
        addGroup(row, child, place);
      } else {
        const column = columnOf(place.lookup, name);
        if (column && child.text.trim()) row[column] = child.text.trim();
      }
    }
  };

  for (const element of openEnvelope(xml).children) {
    const table = translate(element.name);
    if (!lists[table]) throw new Error(`no table for ${element.name}`);
    // Inventory lines share their table with other job items, but not the names of its columns.
    const lookup = Object.hasOwn(map.tables, element.name) ? element.name : table;
    addRow(table, element, { table, lookup, nested: false });
  }
  return lists;
}
