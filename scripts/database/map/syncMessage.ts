import { childrenByName, escapeXml, readXml, wrapXml, writeMembers, type XmlElement } from '#libs/xml';
import { type DataMap, mapPairs, withRowIds } from './dataMap';

/** Rows in local column names, by map table: job items that are inventory lines stand under `Inventory`. */
export type RecordSet = Record<string, object | readonly object[]>;

const ENVELOPE = ['TQConnect', 'MessageType', 'Daskarel'] as const;

export const inEnvelope = (body: string): string =>
  ENVELOPE.reduceRight((content, name) => wrapXml(name, content), body);

/** Prepares the tags of a table once; most of a large message is tags. */
function rowWriter(map: DataMap, table: string): (row: object) => string {
  const tags = new Map<string, [open: string, close: string][]>();
  for (const [element, column] of mapPairs(map, table)) {
    tags.set(column, [...(tags.get(column) ?? []), [`<${element}>`, `</${element}>`]]);
  }
  return (row) => {
    let content = '';
    for (const [column, value] of Object.entries(row)) {
      const text = typeof value === 'string' ? escapeXml(value) : String(value ?? '');
      for (const [open, close] of tags.get(column) ?? []) content += open + text + close;
    }
    return wrapXml(table, content);
  };
}

/** The rows of a request under the names that the office knows them by; columns that no element names stay here. */
export const writeRows = (map: DataMap, records: RecordSet): string =>
  Object.entries(records)
    .map(([table, rows]) => [rows].flat().map(rowWriter(map, table)).join(''))
    .join('');

/**
 * Writes the body of a request: the header's members in their order, then `Records`.
 * The header must be complete; without a record set there is no `Records` element.
 */
export const createMessage = (map: DataMap, records: RecordSet | undefined, header: object): string =>
  inEnvelope(writeMembers(header) + (records ? wrapXml('Records', writeRows(map, records)) : ''));

/** The element that holds the body of a message from either side. */
export function openEnvelope(text: string): XmlElement {
  const [root, ...inner] = ENVELOPE;
  let element: XmlElement | undefined = readXml(text);
  if (element.name !== root) element = undefined;
  for (const name of inner) element = element?.children.find((child) => child.name === name);
  if (!element) throw new Error('not a sync message');
  return element;
}

/** One `Jobs` entry as the office reads it. */
export interface JobEntry {
  /** `Type`, `Rpid`, `LastSync` … as far as the entry has them. */
  fields: Record<string, string>;
  /** Lists inside the entry, such as `Objects`. */
  lists: Record<string, Record<string, string>[]>;
}

export interface SyncMessage {
  /** `User`, `userInit`, `syncID` …: every member of the header that is a text. */
  header: Record<string, string>;
  jobs: JobEntry[];
  /** Rows in local column names, by their name on the wire: inventory lines stand under `Reminvent`. */
  records: Record<string, Record<string, string>[]>;
}

const isLeaf = (element: XmlElement): boolean => !element.children.length;

const leafTexts = (element: XmlElement): Record<string, string> =>
  Object.fromEntries(element.children.filter(isLeaf).map(({ name, text }) => [name, text]));

function readJob(element: XmlElement): JobEntry {
  const lists = [...childrenByName(element)].filter(([, entries]) => !entries.every(isLeaf));
  return {
    fields: leafTexts(element),
    lists: Object.fromEntries(lists.map(([name, entries]) => [name, entries.map(leafTexts)])),
  };
}

function readRows(map: DataMap, table: string, elements: XmlElement[]): Record<string, string>[] {
  const columns = new Map(mapPairs(map, table === 'Reminvent' ? 'Inventory' : table));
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
export function readMessage(map: DataMap, text: string): SyncMessage {
  const body = openEnvelope(text);
  const members = childrenByName(body);
  const { Jobs: _jobs, Records: _records, ...header } = leafTexts(body);
  const wireMap = withRowIds(map);
  const tables = (members.get('Records') ?? []).flatMap((records) => [...childrenByName(records)]);
  return {
    header,
    jobs: (members.get('Jobs') ?? []).map(readJob),
    records: Object.fromEntries(tables.map(([name, elements]) => [name, readRows(wireMap, name, elements)])),
  };
}
