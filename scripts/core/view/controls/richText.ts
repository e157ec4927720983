import DOMPurify, { type Config } from 'dompurify';
import type { DirectiveResult } from 'lit/directive.js';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';
import { markupToText } from '#device/apps/contact';
import { decodeNote, toHtml } from '#values/text/notes';

const inline = ['b', 'big', 'br', 'em', 'font', 'i', 's', 'small', 'span', 'strong', 'sub', 'sup', 'time', 'u'];
const blocks = ['blockquote', 'center', 'div', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'hr', 'li', 'ol', 'p', 'pre', 'ul'];
const tables = ['caption', 'table', 'tbody', 'td', 'tfoot', 'th', 'thead', 'tr'];

const formatting: Config = {
  ALLOWED_TAGS: [...inline, ...blocks, ...tables],
  ALLOWED_ATTR: ['align', 'color', 'colspan', 'face', 'rowspan', 'size', 'style', 'valign', 'width'],
  ALLOW_ARIA_ATTR: false,
  ALLOW_DATA_ATTR: false,
};

/** A style may neither fetch anything nor lie over the rest of the page; a backslash could hide either. */
if (DOMPurify.isSupported) {
  DOMPurify.addHook('uponSanitizeAttribute', (_element, attribute) => {
    if (attribute.attrName === 'style' && /url|image|position|\\/i.test(attribute.attrValue))
      attribute.keepAttr = false;
  });
}

export const sanitizeMarkup = (markup: string): string => DOMPurify.sanitize(markup, formatting);

/**
 * Shows a text that the office has formatted; only the formatting takes effect.
 * It has to be the last step: what is cut or replaced afterwards is no longer clean.
 */
export const richText = (markup: string): DirectiveResult => unsafeHTML(sanitizeMarkup(markup));

const tag = new RegExp(`</?(${[...inline, ...blocks, ...tables].join('|')})\\b[^<>]*>`, 'i');

/** A note as a text to be read or edited, without the formatting that the office may have given it. */
export function toPlainNote(stored: string): string {
  const text = decodeNote(stored);
  return tag.test(text) ? markupToText(toHtml(text)) : text;
}

/** An edited note as it is to be stored: to who has only added to it, the office's formatting is not lost. */
export const applyNoteEdit = (stored: string, text: string): string => {
  const before = toPlainNote(stored);
  return text.startsWith(before) ? stored + text.slice(before.length) : text;
};
