import { escapeXml, wrapXml, writeElements } from '#libs/xml';
import { type DataMap, elementColumnPairs } from './dataMap';

/**
 * The rows of a request by table. They have the local names of the columns. Items of the inventory are under
 * `Inventory`.
 */
export type RecordSet = Record<string, object | readonly object[]>;

/** The XML elements that enclose every request. */
export const ENVELOPE_ELEMENTS = ['TQConnect', 'MessageType', 'Daskarel'] as const;

/** Encloses the content of a request in the elements that the server expects around it. */
export const wrapInEnvelope = (body: string): string =>
  ENVELOPE_ELEMENTS.reduceRight((content, name) => wrapXml(name, content), body);

/**
 * Returns a function that writes a row of this table as XML, with the server's names of the columns. The server may
 * have a column under several names. Then its value is written several times. The tags are only created once, because
 * most of a large request consists of tags.
 */
function createRowSerializer(map: DataMap, table: string): (row: object) => string {
  const tagsByColumn = new Map<string, [open: string, close: string][]>();
  for (const [serverName, column] of elementColumnPairs(map, table)) {
    const columnTags = tagsByColumn.get(column) ?? [];
    tagsByColumn.set(column, [...columnTags, [`<${serverName}>`, `</${serverName}>`]]);
  }
  return (row) => {
    let xml = '';
    for (const [column, value] of Object.entries(row)) {
      const text = typeof value === 'string' ? escapeXml(value) : String(value ?? '');
      for (const [open, close] of tagsByColumn.get(column) ?? []) xml += open + text + close;
    }
    return wrapXml(table, xml);
  };
}

/** Returns rows as XML with the server's names of the columns. Columns that the server doesn't have are left out. */
export function serializeRows(map: DataMap, rowsByTable: RecordSet): string {
  const tables = Object.entries(rowsByTable).map(([table, rows]) =>
    [rows].flat().map(createRowSerializer(map, table)).join(''),
  );
  return tables.join('');
}

/**
 * Returns the XML of a request: the properties of the header in their order, and then the rows in an element `Records`.
 * Without `records`, there is no such element. The header must be complete.
 */
export function createRequest(map: DataMap, records: RecordSet | undefined, header: object): string {
  const recordsXml = records ? wrapXml('Records', serializeRows(map, records)) : '';
  return wrapInEnvelope(writeElements(header) + recordsXml);
}
