import { varcheck } from '#values/varcheck';
import { parseXml, writeElement, writeElements, type XmlElement } from './xml';

/** An XML element as a record: children by name (a repeated one as a list), attributes as "@name", text as "#text". */
export interface XmlRecord {
  [name: string]: XmlRecord | XmlRecord[] | string | number | boolean | null;
}

type Member = XmlRecord[string];

/** Flags and numbers are read as such: "007" is 7. Who needs a text as it stands reads the XML itself. */
function readValue(text: string): string | number | boolean | null {
  if (!text.trim()) return null;
  if (/^(true|false)$/i.test(text)) return text.toLowerCase() === 'true';
  return varcheck.isNum(text) ? varcheck.getValidParseFloatValue(text) : text;
}

function addChild(members: Map<string, Member>, name: string, child: XmlRecord): void {
  const present = members.get(name) as XmlRecord | XmlRecord[] | undefined;
  if (Array.isArray(present)) present.push(child);
  else members.set(name, present ? [present, child] : child);
}

export const isXmlRecord = (member: Member | undefined): member is XmlRecord =>
  typeof member === 'object' && member !== null && !Array.isArray(member);

const textOf = (member: Member | undefined): string => (isXmlRecord(member) ? String(member['#text'] ?? '') : '');

function toRecord(element: XmlElement, mapMode: boolean): XmlRecord {
  const members = new Map<string, Member>();
  const tables = new Map<string, XmlRecord>();
  for (const child of element.children) {
    const record = toRecord(child, mapMode);
    const id = mapMode && child.name === 'Table' ? textOf(record.Id) : '';
    if (id) tables.set(id, record);
    else addChild(members, child.name, record);
  }
  if (tables.size) members.set('Table', Object.fromEntries(tables));
  const text = readValue(element.text);
  if (text !== null) members.set('#text', String(text).trim());
  for (const [name, value] of Object.entries(element.attributes)) {
    members.set(`@${name.toLowerCase()}`, readValue(value.trim()));
  }
  return Object.fromEntries(members);
}

export const json = {
  /** A text comes wrapped under the name of its root. In map mode, each `Table` is found by its `Id`. */
  xmlToJson(xml: string | XmlElement, mapMode = false): XmlRecord {
    if (typeof xml !== 'string') return toRecord(xml, mapMode);
    const root = parseXml(xml);
    return { [root.name]: toRecord(root, mapMode) };
  },

  /** Turns each written-out "\n" inside the texts of a parsed reply into a line feed, in place. */
  clean(value: unknown): void {
    if (typeof value !== 'object' || value === null) return;
    const record = value as Record<string, unknown>;
    for (const [name, member] of Object.entries(record)) {
      if (typeof member !== 'string') json.clean(member);
      else if (!Array.isArray(value) && member.includes('\\n')) record[name] = member.replaceAll('\\n', '\n');
    }
  },

  /** Drops the control characters with which a reply could not be parsed. */
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for
  prepare: (text: string): string => text.replace(/[\u0000-\u001f]/g, ''),

  // Offered by name; the app itself has no caller.
  jsonToXmlRAW: (record: object, name?: string): string => (name ? writeElement(name, record) : writeElements(record)),
};
