import { html, nothing, type TemplateResult } from 'lit';
import { join } from 'lit/directives/join.js';
import { plainStrings as plain } from '#values/text/strings';
import { translate } from '../language/translation';
import { decimalMark } from './figures';

/** Ready for a template, which shows everything in it as text; the empty text when there is nothing to show. */
type Shown = TemplateResult | '';

/** A labelled field: `l` is the label, `d` the data. */
interface Field {
  l: string;
  d: unknown;
}

const lines = (text: string): Shown => (text ? html`${join(text.split(/\n|<br \/>/), () => html`<br />`)}` : '');

function displayField(label: string, data: unknown, labelStyle?: string, showBlank = false): Shown {
  if (!data && !showBlank) return '';
  const caption = translate(label);
  return html`<div>
    <div class="label" style=${labelStyle || nothing}>${caption ? `${caption}:` : ' '}</div>
    <div class="field">${typeof data === 'string' ? lines(data) : data}</div>
  </div>`;
}

/** The decimal separator as the user types and reads it; stored numbers have a point. */
function num(value: unknown, forSaving = false): string {
  if (!value) return '0';
  if (forSaving) return String(value).replace(',', '.');
  return String(value).replace('.', decimalMark());
}

export const strings = {
  ...plain,
  /** One line for each entry. For a text on one line take `arrayToString`. */
  arrayToHtml: (list?: unknown[] | null): Shown => lines(plain.arrayToString('\n', list)),
  num,
  // Offered by name; the app itself has no caller.
  listToHtml: (text?: string | null, oldSeparator?: string): Shown =>
    lines(plain.listToString('\n', text, oldSeparator)),
  displayField,
  displayFields: (fields?: Field[] | null, labelStyle?: string, showBlank?: boolean): Shown[] | '' =>
    Array.isArray(fields) ? fields.map(({ l, d }) => displayField(l, d, labelStyle, showBlank)) : '',
};
