import DOMPurify, { type Config } from 'dompurify';
import type { DirectiveResult } from 'lit/directive.js';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';
import { markupToText } from '#device/apps/contact';
import { decodeNote, toHtml } from '#values/text/notes';

const inlineTags = ['b', 'big', 'br', 'em', 'font', 'i', 's', 'small', 'span', 'strong', 'sub', 'sup', 'time', 'u'];
const headings = ['h1', 'h2', 'h3', 'h4', 'h5', 'h6'];
const blockTags = ['blockquote', 'center', 'div', ...headings, 'hr', 'li', 'ol', 'p', 'pre', 'ul'];
const tableTags = ['caption', 'table', 'tbody', 'td', 'tfoot', 'th', 'thead', 'tr'];
const allowedTags = [...inlineTags, ...blockTags, ...tableTags];

const allowedFormatting: Config = {
  ALLOWED_TAGS: allowedTags,
  ALLOWED_ATTR: ['align', 'color', 'colspan', 'face', 'rowspan', 'size', 'style', 'valign', 'width'],
  ALLOW_ARIA_ATTR: false,
  ALLOW_DATA_ATTR: false,
};

/** These styles could load something from the web or cover the page. A backslash could hide one of the words. */
const FORBIDDEN_STYLE = /url|image|position|\\/i;

if (DOMPurify.isSupported) {
  DOMPurify.addHook('uponSanitizeAttribute', (_element, attribute) => {
    if (attribute.attrName === 'style' && FORBIDDEN_STYLE.test(attribute.attrValue)) attribute.keepAttr = false;
  });
}

/** Only keeps the formatting: no scripts, links or pictures. */
export const sanitizeMarkup = (markup: string): string => DOMPurify.sanitize(markup, allowedFormatting);

/** Call this last, because a text that is cut or changed afterwards could become dangerous again. */
export const richText = (markup: string): DirectiveResult => unsafeHTML(sanitizeMarkup(markup));

const TAG = new RegExp(`</?(${allowedTags.join('|')})\\b[^<>]*>`, 'i');

/** The office may have formatted the note, but the user edits it without formatting. */
export function toPlainNote(stored: string): string {
  const text = decodeNote(stored);
  return TAG.test(text) ? markupToText(toHtml(text)) : text;
}

/** Returns the text to store. If the user has only added something at the end, the old part keeps its formatting. */
export const applyNoteEdit = (stored: string, editedText: string): string => {
  const oldText = toPlainNote(stored);
  return editedText.startsWith(oldText) ? stored + editedText.slice(oldText.length) : editedText;
};
