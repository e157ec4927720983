import { html, type TemplateResult } from 'lit';
import { translate } from '#session/language/translation';

export type ReportField = readonly [label: string, value: string | number | TemplateResult | undefined];

/** Draws the fields of a report, such as "Name: Ann". Empty fields are left out. Line breaks in a value are kept. */
export const reportFields = (fields: readonly (ReportField | false | undefined)[]) =>
  fields.flatMap((field) => {
    if (!field) return [];
    const [label, value] = field;
    const isEmpty = (value ?? '') === '';
    return isEmpty
      ? []
      : html`<div class="reportField"><span class="label">${translate(label)}:</span> <span class="field">${value}</span></div>`;
  });
