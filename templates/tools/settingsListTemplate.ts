import { html, nothing } from 'lit';
import { styleMap } from 'lit/directives/style-map.js';
import { button } from '#core/view/controls/commands';
import { switchInput, textInput } from '#core/view/controls/inputs';
import { attempt } from '#core/view/dialogs/attempt';
import { isColour } from '#core/view/shell/shellStyle';
import type { ReferenceData } from '#database/rows';
import { effectiveValue, settingsForm as form } from '#forms/tools/settings/settingsForm';
import { isHeading, isLocked, isPasswordSetting } from '#forms/tools/settings/settingsList';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';

/** For example "settingToggle" for a setting with a switch. */
export const rowClass = (setting: ReferenceData) =>
  isHeading(setting) ? 'settingHeading' : `setting${setting.cex.replace(/\W/g, '')}`;

export function row(setting: ReferenceData) {
  const { cdesc: name, ccomments: explanation } = setting;
  return isHeading(setting)
    ? html`<h2>${translate(name)}</h2>`
    : html`<div><b>${translate(name)}</b><small>${translate(explanation)}</small></div>`;
}

export function actions(setting: ReferenceData) {
  const { cdesc: label, cex: inputType } = setting;
  const value = effectiveValue(setting);
  const disabled = isLocked(setting, getSetting('Mode').value);
  const save = (text: string) => attempt('Setting', () => form.save(setting, text));
  const options = { label, value, disabled, onChange: save };
  switch (inputType) {
    case 'Toggle':
      return switchInput({ ...options, value: value === 'Yes', onChange: (isOn) => save(isOn ? 'Yes' : 'No') });
    case 'Combo':
      return button({ text: value || '…', icon: 'down', enabled: !disabled, run: () => form.set(setting) });
    case 'Color':
      return html`${textInput(options)}
        <button type="button" class="settingSwatch" style=${styleMap({ backgroundColor: isColour(value) ? value : 'transparent' })}
          aria-label=${translate('Choose %1', translate(label))} ?disabled=${disabled}
          @click=${() => attempt('Setting', () => form.chooseColour(setting))}></button>`;
    case 'Editor':
      return textInput({ ...options, lines: 10 });
    case 'Textbox':
      return textInput({ ...options, type: isPasswordSetting(setting.ccode) ? 'password' : 'text' });
    default:
      return nothing;
  }
}
