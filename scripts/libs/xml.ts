import { SaxesParser } from 'saxes';

export interface XmlElement {
  name: string;
  attributes: Record<string, string>;
  children: XmlElement[];
  /** The text that is directly in the element, and not in its children. */
  text: string;
}

/** Returns the outermost element. Throws an error if the XML isn't valid. */
export function parseXml(text: string): XmlElement {
  const document: XmlElement = { name: '', attributes: {}, children: [], text: '' };
  /** A stack: the last element is being read, and the elements before it contain it. */
  const openElements = [document];
  const parser = new SaxesParser();
  const addText = (addedText: string) => {
    openElements[openElements.length - 1]!.text += addedText;
  };
  parser.on('text', addText);
  parser.on('cdata', addText);
  parser.on('opentag', ({ name, attributes }) => {
    const element: XmlElement = { name, attributes, children: [], text: '' };
    openElements[openElements.length - 1]!.children.push(element);
    openElements.push(element);
  });
  parser.on('closetag', () => openElements.pop());
  parser.write(text).close();
  return document.children[0]!;
}

/**
 * Matches the characters that XML can't contain, such as control characters of a scanned barcode. A single one would
 * make a whole request invalid.
 */
const INVALID_CHARACTERS = /[^\t\n\r -\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/gu;
/** Matches any character that may have to be escaped or removed. Most texts have none, and are then written faster. */
const SPECIAL_CHARACTER = /[^\t\n\r -$'-;=?-\ud7ff\ue000-\ufffd]/;

/** Also escapes "%", because the server expects this. A text that is already escaped isn't escaped twice. */
export function escapeXml(text: string): string {
  if (!SPECIAL_CHARACTER.test(text)) return text;
  return text
    .replace(INVALID_CHARACTERS, '')
    .replaceAll('&amp;', '&')
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&#37;', '%')
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('%', '&#37;');
}

/** In requests, the items of the inventory have another name than in the data map. */
const toServerName = (name: string): string => (name === 'Inventory' ? 'Reminvent' : name);

/** The `content` must already be XML. */
export const wrapXml = (name: string, content: string): string =>
  `<${toServerName(name)}>${content}</${toServerName(name)}>`;

/** A list becomes an element for each entry. */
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
