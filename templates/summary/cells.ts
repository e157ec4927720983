import { html, type TemplateResult } from 'lit';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';

/** A row of a summary: a name, and beside it some short values in columns. */
export const summaryLine = (name: unknown, values: readonly unknown[], className = ''): TemplateResult => html`
  <div class="summaryLine ${className}"><span>${name}</span><span>${values.map((value) => html`<span>${value}</span>`)}</span></div>`;

/** The captions above the columns of a summary. Only the first one has to be translated already. */
export const captions = (first: string, others: readonly string[], className = ''): TemplateResult =>
  summaryLine(
    first,
    others.map((caption) => translate(caption)),
    `captions ${className}`,
  );

export const title = (text: string): TemplateResult => html`<h2>${translate(text)}</h2>`;

/** Prints a text in bold if it belongs to today. `isoDate` is its date in ISO form. */
export const boldIfToday = (isoDate: string, text: string) =>
  text && isoDate === dates.workDay() ? html`<strong>${text}</strong>` : text;

export const shortDate = (isoDate: string): string => isoDate && dates.toShort(isoDate);
