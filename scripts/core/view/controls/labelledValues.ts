import { html, type TemplateResult } from 'lit';
import { translate } from '#session/language/translation';

export type LabelledValue = readonly [label: string, value: string | number | false | undefined | TemplateResult];

/** Labelled values to be read, one beneath the other; those without a value are left out. */
export const labelledValues = (all: readonly LabelledValue[]): TemplateResult => html`
  <dl class="facts">
    ${all.filter(([, value]) => value).map(([label, value]) => html`<div><dt>${translate(label)}</dt><dd>${value}</dd></div>`)}
  </dl>`;
