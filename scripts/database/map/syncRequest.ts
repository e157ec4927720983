import { escapeXml, wrapXml, writeElements } from '#libs/xml';
import { type DataMap, elementColumnPairs } from './dataMap';

/** Rows in local column names, by map table: job items that are inventory lines stand under `Inventory`. */
export type RecordSet = Record<string, object | readonly object[]>;

/** The elements around the body of each message. */
export const ENVELOPE_ELEMENTS = ['TQConnect', 'MessageType', 'Daskarel'] as const;

export const wrapInEnvelope = (body: string): string =>
  ENVELOPE_ELEMENTS.reduceRight((content, name) => wrapXml(name, content), body);

/** Prepares the tags of a table once; most of a large message is tags. */
function rowWriter(map: DataMap, table: string): (row: object) => string {
  const tags = new Map<string, [open: string, close: string][]>();
  for (const [element, column] of elementColumnPairs(map, table)) {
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
export const serializeRows = (map: DataMap, records: RecordSet): string =>
  Object.entries(records)
    .map(([table, rows]) => [rows].flat().map(rowWriter(map, table)).join(''))
    .join('');

/**
 * Writes the body of a request: the header's members in their order, then `Records`.
 * The header must be complete; without a record set there is no `Records` element.
 */
export const createRequest = (map: DataMap, records: RecordSet | undefined, header: object): string =>
  wrapInEnvelope(writeElements(header) + (records ? wrapXml('Records', serializeRows(map, records)) : ''));
