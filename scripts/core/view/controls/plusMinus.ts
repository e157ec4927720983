import { html, type TemplateResult } from 'lit';
import { translate } from '#session/language/translation';
import { button } from './commands';

interface Steps {
  /** What is counted: a screen reader hears it before the sign. */
  label: string;
  step(way: 1 | -1): unknown;
  enabled?: boolean;
  /** Another drawing for the plus. Such a counter only goes up. */
  icon?: string;
}

/** A value between a minus and a plus, for thumbs in gloves: an input, or an `output` where nothing is typed. */
export function plusMinus({ label, step, enabled, icon = 'plus' }: Steps, value: TemplateResult): TemplateResult {
  const key = (sign: string, icon: string, way: 1 | -1, shown = true) => {
    const text = `${translate(label)} ${sign}`;
    return button({ text, icon, iconOnly: true, shown, enabled, repeats: true, run: () => step(way) });
  };
  return html`<div class="step">${key('−', 'minus', -1, icon === 'plus')}${value}${key('+', icon, 1)}</div>`;
}
