import { html, nothing, type TemplateResult } from 'lit';
import { join } from 'lit/directives/join.js';
import { plainStrings } from '#values/text/strings';
import { translate } from '../language/translation';
import { decimalMark } from './numbers';

/** A text as a template, in which nothing can act as HTML. It is an empty text if there is nothing to show. */
type DisplayedText = TemplateResult | '';

/** `l` is the label, `d` the data. */
interface Field {
  l: string;
  d: unknown;
}

/** The server stores some line breaks as "<br />". */
const showLines = (text: string): DisplayedText =>
  text ? html`${join(text.split(/\n|<br \/>/), () => html`<br />`)}` : '';

function displayField(label: string, data: unknown, labelStyle?: string, showBlank = false): DisplayedText {
  if (!data && !showBlank) return '';
  const translatedLabel = translate(label);
  return html`<div>
    <div class="label" style=${labelStyle || nothing}>${translatedLabel ? `${translatedLabel}:` : ' '}</div>
    <div class="field">${typeof data === 'string' ? showLines(data) : data}</div>
  </div>`;
}

/** Returns a number with the user's decimal mark. `forSaving` returns what is stored, with a decimal point. */
function num(value: unknown, forSaving = false): string {
  if (!value) return '0';
  if (forSaving) return String(value).replace(',', '.');
  return String(value).replace('.', decimalMark());
}

export const strings = {
  ...plainStrings,
  /** Shows each entry on a line of its own. Use `arrayToString` if they should be on the same line. */
  arrayToHtml: (list?: unknown[] | null): DisplayedText => showLines(plainStrings.arrayToString('\n', list)),
  num,
  // The app doesn't use these functions yet. Keep them and their names.
  listToHtml: (text?: string | null, oldSeparator?: string): DisplayedText =>
    showLines(plainStrings.listToString('\n', text, oldSeparator)),
  displayField,
  displayFields: (fields?: Field[] | null, labelStyle?: string, showBlank?: boolean): DisplayedText[] | '' =>
    Array.isArray(fields) ? fields.map(({ l, d }) => displayField(l, d, labelStyle, showBlank)) : '',
};
