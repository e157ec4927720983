import { type DataMap, elementColumnPairs, includeRowIds } from '#database/map/dataMap';
import { ENVELOPE_ELEMENTS } from '#database/map/syncRequest';
import { parseXml, type XmlElement } from '#libs/xml';
import { groupBy } from '#values/lists';

/** Children by name, in the order in which the names first occur. */
const childrenByName = ({ children }: XmlElement): Map<string, XmlElement[]> => groupBy(children, ({ name }) => name);

/** The element that holds the body of a message. */
export function readEnvelopeBody(text: string): XmlElement {
  const [root, ...inner] = ENVELOPE_ELEMENTS;
  let element: XmlElement | undefined = parseXml(text);
  if (element.name !== root) element = undefined;
  for (const name of inner) element = element?.children.find((child) => child.name === name);
  if (!element) throw new Error('not a sync message');
  return element;
}

/** One `Jobs` entry as the office reads it. */
export interface RequestedOperation {
  /** `Type`, `Rpid`, `LastSync` … as far as the entry has them. */
  fields: Record<string, string>;
  /** Lists inside the entry, such as `Objects`. */
  lists: Record<string, Record<string, string>[]>;
}

export interface RequestBody {
  /** `User`, `userInit`, `syncID` …: every member of the header that is a text. */
  header: Record<string, string>;
  operations: RequestedOperation[];
  /** Rows in local column names, by their name on the wire: inventory lines stand under `Reminvent`. */
  records: Record<string, Record<string, string>[]>;
}

const isLeaf = (element: XmlElement): boolean => !element.children.length;

const leafTexts = (element: XmlElement): Record<string, string> =>
  Object.fromEntries(element.children.filter(isLeaf).map(({ name, text }) => [name, text]));

function readJob(element: XmlElement): RequestedOperation {
  const lists = [...childrenByName(element)].filter(([, entries]) => !entries.every(isLeaf));
  return {
    fields: leafTexts(element),
    lists: Object.fromEntries(lists.map(([name, entries]) => [name, entries.map(leafTexts)])),
  };
}

function readRows(map: DataMap, table: string, elements: XmlElement[]): Record<string, string>[] {
  const columns = new Map(elementColumnPairs(map, table === 'Reminvent' ? 'Inventory' : table));
  return elements.map(({ children }) => {
    const row: Record<string, string> = {};
    for (const { name, text } of children) {
      const column = columns.get(name);
      if (column) row[column] = text;
    }
    return row;
  });
}

/** Reads what `createMessage` wrote; throws when the text is not such a message. */
export function readRequestBody(map: DataMap, text: string): RequestBody {
  const body = readEnvelopeBody(text);
  const members = childrenByName(body);
  const { Jobs: _jobs, Records: _records, ...header } = leafTexts(body);
  const wireMap = includeRowIds(map);
  const tables = (members.get('Records') ?? []).flatMap((records) => [...childrenByName(records)]);
  return {
    header,
    operations: (members.get('Jobs') ?? []).map(readJob),
    records: Object.fromEntries(tables.map(([name, elements]) => [name, readRows(wireMap, name, elements)])),
  };
}
