import { html, type TemplateResult } from 'lit';
import { translate } from '#session/language/translation';

export type ReportField = readonly [label: string, value: string | number | TemplateResult | undefined];

/** Labelled values, without the empty ones. A value keeps its line breaks. */
export const reportFields = (fields: readonly (ReportField | false | undefined)[]) =>
  fields.flatMap((field) =>
    field && (field[1] ?? '') !== ''
      ? html`<div class="reportField"><span class="label">${translate(field[0])}:</span> <span class="field">${field[1]}</span></div>`
      : [],
  );
