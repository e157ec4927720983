import { html, type TemplateResult } from 'lit';
import { translate } from '#session/language/translation';

export type LabelledValue = readonly [label: string, value: string | number | false | undefined | TemplateResult];

/** Shows values with their labels, one below the other. Labels without a value are left out. */
export const labelledValues = (entries: readonly LabelledValue[]): TemplateResult => html`
  <dl class="facts">
    ${entries.filter(([, value]) => value).map(([label, value]) => html`<div><dt>${translate(label)}</dt><dd>${value}</dd></div>`)}
  </dl>`;
