import { html, type TemplateResult } from 'lit';
import { translate } from '#session/language/translation';
import { button } from './commands';

interface StepperOptions {
  /** Names what is counted. A screen reader reads it out before "+" or "−". */
  label: string;
  onStep(direction: 1 | -1): unknown;
  enabled?: boolean;
  /** Another icon for the plus button. The stepper then has no minus button. */
  icon?: string;
}

/** `value` is an `input`, or an `output` if the user can't type the value. */
export function stepper(
  { label, onStep, enabled, icon = 'plus' }: StepperOptions,
  value: TemplateResult,
): TemplateResult {
  const hasMinusButton = icon === 'plus';
  const stepButton = (sign: string, iconName: string, direction: 1 | -1, visible = true) => {
    const text = `${translate(label)} ${sign}`;
    return button({
      text,
      icon: iconName,
      iconOnly: true,
      visible,
      enabled,
      allowsDoubleTap: true,
      run: () => onStep(direction),
    });
  };
  const minusButton = stepButton('−', 'minus', -1, hasMinusButton);
  return html`<div class="step">${minusButton}${value}${stepButton('+', icon, 1)}</div>`;
}
