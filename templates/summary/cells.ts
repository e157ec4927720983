import { html, type TemplateResult } from 'lit';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';

/** What it is, and beside it the figures, each under its caption. */
export const summaryLine = (name: unknown, cells: readonly unknown[], look = ''): TemplateResult => html`
  <div class="summaryLine ${look}"><span>${name}</span><span>${cells.map((cell) => html`<span>${cell}</span>`)}</span></div>`;

/** The caption comes translated; the others are translated here. */
export const captions = (first: string, others: readonly string[], look = ''): TemplateResult =>
  summaryLine(
    first,
    others.map((caption) => translate(caption)),
    `captions ${look}`,
  );

export const title = (text: string): TemplateResult => html`<h2>${translate(text)}</h2>`;

/** Bold on the day itself, which only the ISO date tells: the other may stand month first. */
export const boldIfToday = (iso: string, text: string) =>
  text && iso === dates.workDay() ? html`<strong>${text}</strong>` : text;

export const shortDate = (iso: string): string => iso && dates.toShort(iso);
