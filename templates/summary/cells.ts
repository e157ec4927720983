/*
 * Small building blocks for a job summary: lines with a name and values, captions, titles and
 * dates. Captions are drawn by `summaryLine` too, so they have the same structure as the lines
 * below them.
 */
import { html, type TemplateResult } from 'lit';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';

export const summaryLine = (name: unknown, values: readonly unknown[], className = ''): TemplateResult => html`
  <div class="summaryLine ${className}"><span>${name}</span><span>${values.map((value) => html`<span>${value}</span>`)}</span></div>`;

/** `first` has to be translated already, the others are translated here. */
export const captions = (first: string, others: readonly string[], className = ''): TemplateResult =>
  summaryLine(
    first,
    others.map((caption) => translate(caption)),
    `captions ${className}`,
  );

export const title = (text: string): TemplateResult => html`<h2>${translate(text)}</h2>`;

/**
 * Both dates are compared as strings, so they need the same format. An empty text is returned as
 * it is, without an empty `<strong>`.
 */
export const boldIfToday = (isoDate: string, text: string) =>
  text && isoDate === dates.workDay() ? html`<strong>${text}</strong>` : text;

/**
 * An empty date stays empty and doesn't reach `dates.toShort`.
 */
export const shortDate = (isoDate: string): string => isoDate && dates.toShort(isoDate);
