import { varcheck } from '#values/varcheck';
import { parseXml, writeElement, writeElements, type XmlElement } from './xml';

/**
 * An XML element as an object. Its children are properties with their names. If several children have the same name,
 * they are a list. Attributes are properties such as "@name", and the text is "#text".
 */
export interface XmlRecord {
  [name: string]: XmlRecord | XmlRecord[] | string | number | boolean | null;
}

type PropertyValue = XmlRecord[string];

/** "007" becomes 7, and "TRUE" becomes true. */
function parseValue(text: string): string | number | boolean | null {
  if (!text.trim()) return null;
  if (/^(true|false)$/i.test(text)) return text.toLowerCase() === 'true';
  return varcheck.isNum(text) ? varcheck.getValidParseFloatValue(text) : text;
}

function addChild(properties: Map<string, PropertyValue>, name: string, child: XmlRecord): void {
  const existing = properties.get(name) as XmlRecord | XmlRecord[] | undefined;
  if (Array.isArray(existing)) existing.push(child);
  else properties.set(name, existing ? [existing, child] : child);
}

export const isXmlRecord = (value: PropertyValue | undefined): value is XmlRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const textOf = (value: PropertyValue | undefined): string => (isXmlRecord(value) ? String(value['#text'] ?? '') : '');

function toXmlRecord(element: XmlElement, indexesTablesById: boolean): XmlRecord {
  const properties = new Map<string, PropertyValue>();
  const tablesById = new Map<string, XmlRecord>();
  for (const child of element.children) {
    const record = toXmlRecord(child, indexesTablesById);
    const tableId = indexesTablesById && child.name === 'Table' ? textOf(record.Id) : '';
    if (tableId) tablesById.set(tableId, record);
    else addChild(properties, child.name, record);
  }
  if (tablesById.size) properties.set('Table', Object.fromEntries(tablesById));
  const text = parseValue(element.text);
  if (text !== null) properties.set('#text', String(text).trim());
  for (const [name, value] of Object.entries(element.attributes)) {
    properties.set(`@${name.toLowerCase()}`, parseValue(value.trim()));
  }
  return Object.fromEntries(properties);
}

export const json = {
  /**
   * For a text, the result has a single property with the name of the outermost element. With `indexesTablesById`, the
   * elements "Table" become an object with their IDs as keys. The data map (`datamap.xml`), which describes the tables
   * of the database, is read in this way.
   */
  xmlToJson(xml: string | XmlElement, indexesTablesById = false): XmlRecord {
    if (typeof xml !== 'string') return toXmlRecord(xml, indexesTablesById);
    const root = parseXml(xml);
    return { [root.name]: toXmlRecord(root, indexesTablesById) };
  },

  /** Replaces the two characters "\n" in the texts of a parsed reply by real line breaks. */
  clean(value: unknown): void {
    if (typeof value !== 'object' || value === null) return;
    const record = value as Record<string, unknown>;
    for (const [name, property] of Object.entries(record)) {
      if (typeof property !== 'string') json.clean(property);
      else if (!Array.isArray(value) && property.includes('\\n')) record[name] = property.replaceAll('\\n', '\n');
    }
  },

  /** Removes control characters, because a JSON reply with them can't be parsed. */
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these characters are removed
  prepare: (text: string): string => text.replace(/[\u0000-\u001f]/g, ''),

  // The app doesn't use this function yet. Keep it and its name.
  jsonToXmlRAW: (record: object, name?: string): string => (name ? writeElement(name, record) : writeElements(record)),
};
