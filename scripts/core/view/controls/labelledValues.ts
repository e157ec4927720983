/*
 * Draws translated labels beside their values as a description list.
 */
import { html, type TemplateResult } from 'lit';
import { translate } from '#session/language/translation';

/**
 * The type false allows an entry such as condition && value. A text '0' is still shown, unlike the
 * number.
 */
export type LabelledValue = readonly [label: string, value: string | number | false | undefined | TemplateResult];

/** Leaves out values that are empty or 0. */
export const labelledValues = (entries: readonly LabelledValue[]): TemplateResult => html`
  <dl class="facts">
    ${entries.filter(([, value]) => value).map(([label, value]) => html`<div><dt>${translate(label)}</dt><dd>${value}</dd></div>`)}
  </dl>`;
