import { html, type TemplateResult } from 'lit';
import { translate } from '#session/language/translation';
import { button } from './commands';

interface Steps {
  /** What is counted: a screen reader hears it before the sign. */
  label: string;
  onStep(way: 1 | -1): unknown;
  enabled?: boolean;
  /** Another drawing for the plus. Such a counter only goes up. */
  icon?: string;
}

/** A value between a minus and a plus, for thumbs in gloves: an input, or an `output` where nothing is typed. */
export function stepper({ label, onStep, enabled, icon = 'plus' }: Steps, value: TemplateResult): TemplateResult {
  const key = (sign: string, icon: string, way: 1 | -1, shown = true) => {
    const text = `${translate(label)} ${sign}`;
    return button({
      text,
      icon,
      iconOnly: true,
      visible: shown,
      enabled,
      allowsDoubleTap: true,
      run: () => onStep(way),
    });
  };
  return html`<div class="step">${key('−', 'minus', -1, icon === 'plus')}${value}${key('+', icon, 1)}</div>`;
}
