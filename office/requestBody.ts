import { type DataMap, elementColumnPairs, includeRowIds } from '#database/map/dataMap';
import { ENVELOPE_ELEMENTS } from '#database/map/syncRequest';
import { parseXml, type XmlElement } from '#libs/xml';
import { groupBy } from '#values/lists';

/*
 * Parses the XML of a request:
 *
 *     <User>104</User> …                                             the header
 *     <Jobs><Type>JobSync</Type> …</Jobs> …                          one element for each operation
 *     <Records><Diary><Time>08:00</Time> …</Diary> …</Records>       the rows that the device sends
 *
 * All of this is in the elements of the envelope.
 */

const groupChildren = ({ children }: XmlElement): Map<string, XmlElement[]> => groupBy(children, ({ name }) => name);

/** Returns the innermost element of the envelope. */
export function readEnvelopeBody(text: string): XmlElement {
  const [rootName, ...innerNames] = ENVELOPE_ELEMENTS;
  let element: XmlElement | undefined = parseXml(text);
  if (element.name !== rootName) element = undefined;
  for (const innerName of innerNames) element = element?.children.find(({ name }) => name === innerName);
  if (!element) throw new Error('not a sync message');
  return element;
}

export interface RequestedOperation {
  /** Such as `Type`, `Rpid` and `LastSync`. */
  fields: Record<string, string>;
  /** Such as the works of art in `Objects`. */
  lists: Record<string, Record<string, string>[]>;
}

export interface RequestBody {
  /** Such as `User`, `userInit` and `syncID`. */
  header: Record<string, string>;
  operations: RequestedOperation[];
  /** By table, with the local names of the columns. Items of the inventory are under `Reminvent`. */
  records: Record<string, Record<string, string>[]>;
}

const isLeaf = (element: XmlElement): boolean => !element.children.length;

/** Leaves out children that have children of their own. */
const readLeafTexts = (element: XmlElement): Record<string, string> =>
  Object.fromEntries(element.children.filter(isLeaf).map(({ name, text }) => [name, text]));

function parseOperation(element: XmlElement): RequestedOperation {
  const lists = [...groupChildren(element)].filter(([, entries]) => !entries.every(isLeaf));
  return {
    fields: readLeafTexts(element),
    lists: Object.fromEntries(lists.map(([name, entries]) => [name, entries.map(readLeafTexts)])),
  };
}

/** The XML has other names for the columns, such as "Time" for `ddtime`. */
function parseRows(map: DataMap, table: string, elements: XmlElement[]): Record<string, string>[] {
  const columnsByElement = new Map(elementColumnPairs(map, table === 'Reminvent' ? 'Inventory' : table));
  return elements.map(({ children }) => {
    const row: Record<string, string> = {};
    for (const { name, text } of children) {
      const column = columnsByElement.get(name);
      if (column) row[column] = text;
    }
    return row;
  });
}

/** Throws an error if the text isn't a request. */
export function readRequestBody(map: DataMap, text: string): RequestBody {
  const body = readEnvelopeBody(text);
  const children = groupChildren(body);
  // Without children, `Jobs` and `Records` are leaves, too.
  const { Jobs: _jobs, Records: _records, ...header } = readLeafTexts(body);
  const mapWithRowIds = includeRowIds(map);
  const tables = (children.get('Records') ?? []).flatMap((records) => [...groupChildren(records)]);
  return {
    header,
    operations: (children.get('Jobs') ?? []).map(parseOperation),
    records: Object.fromEntries(tables.map(([table, rows]) => [table, parseRows(mapWithRowIds, table, rows)])),
  };
}
