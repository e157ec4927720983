import { escapeXml, wrapXml, writeElements } from '#libs/xml';
import { type DataMap, elementColumnPairs } from './dataMap';

/** The rows of a request by table, with the local names of the columns. Items are under `Inventory`. */
export type RecordSet = Record<string, object | readonly object[]>;

export const ENVELOPE_ELEMENTS = ['TQConnect', 'MessageType', 'Daskarel'] as const;

export const wrapInEnvelope = (body: string): string =>
  ENVELOPE_ELEMENTS.reduceRight((content, name) => wrapXml(name, content), body);

/**
 * The server may have a column under several names. Then its value is written several times. The tags are only created
 * once, because most of a large request consists of tags.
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

/** Leaves out columns that the server doesn't have. */
export function serializeRows(map: DataMap, rowsByTable: RecordSet): string {
  const tables = Object.entries(rowsByTable).map(([table, rows]) =>
    [rows].flat().map(createRowSerializer(map, table)).join(''),
  );
  return tables.join('');
}

export function createRequest(map: DataMap, records: RecordSet | undefined, header: object): string {
  const recordsXml = records ? wrapXml('Records', serializeRows(map, records)) : '';
  return wrapInEnvelope(writeElements(header) + recordsXml);
}
