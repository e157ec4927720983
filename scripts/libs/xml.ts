import { SaxesParser } from 'saxes';

export interface XmlElement {
  name: string;
  attributes: Record<string, string>;
  children: XmlElement[];
  /** All character data of the element itself, as it stands. */
  text: string;
}

/** Reads a whole XML text; throws where it is not well-formed. */
export function parseXml(text: string): XmlElement {
  const document: XmlElement = { name: '', attributes: {}, children: [], text: '' };
  const open = [document];
  const parser = new SaxesParser();
  const addText = (piece: string) => {
    open[open.length - 1]!.text += piece;
  };
  parser.on('text', addText);
  parser.on('cdata', addText);
  parser.on('opentag', ({ name, attributes }) => {
    const element: XmlElement = { name, attributes, children: [], text: '' };
    open[open.length - 1]!.children.push(element);
    open.push(element);
  });
  parser.on('closetag', () => open.pop());
  parser.write(text).close();
  return document.children[0]!;
}

/** One such character, from a scanned barcode perhaps, would make the whole message unreadable. */
const FORBIDDEN = /[^\t\n\r -\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/gu;
const ANYTHING_SPECIAL = /[^\t\n\r -$'-;=?-\ud7ff\ue000-\ufffd]/;

/** The office wants "%" escaped too, and never an escape twice. */
export function escapeXml(text: string): string {
  if (!ANYTHING_SPECIAL.test(text)) return text;
  return text
    .replace(FORBIDDEN, '')
    .replaceAll('&amp;', '&')
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&#37;', '%')
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('%', '&#37;');
}

/** The office calls inventory lines by another name than the data map. */
const wireName = (name: string): string => (name === 'Inventory' ? 'Reminvent' : name);

/** One element around content that is XML already. */
export const wrapXml = (name: string, content: string): string => `<${wireName(name)}>${content}</${wireName(name)}>`;

/** One element for a value, one for each entry of a list; what a record holds becomes elements inside. */
export function writeElement(name: string, value: unknown): string {
  if (typeof value === 'string') return wrapXml(name, escapeXml(value));
  if (Array.isArray(value)) return value.map((entry) => writeElement(name, entry)).join('');
  if (typeof value === 'object' && value !== null) return wrapXml(name, writeElements(value));
  return wrapXml(name, String(value ?? ''));
}

export const writeElements = (record: object): string =>
  Object.entries(record)
    .map(([name, value]) => writeElement(name, value))
    .join('');
