import { html, type TemplateResult } from 'lit';
import { translate } from '#session/language/translation';

export type ReportField = readonly [label: string, value: string | number | TemplateResult | undefined];

/** Leaves out empty fields, and keeps line breaks in the values. */
export const reportFields = (fields: readonly (ReportField | false | undefined)[]) =>
  fields.flatMap((field) => {
    if (!field) return [];
    const [label, value] = field;
    const isEmpty = (value ?? '') === '';
    return isEmpty
      ? []
      : html`<div class="reportField"><span class="label">${translate(label)}:</span> <span class="field">${value}</span></div>`;
  });
