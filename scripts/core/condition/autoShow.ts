import { saveSetting } from '#core/user/settings';
import type { Command } from '#core/view/controls/commands';
import { isSettingOn, setSetting } from '#session/codes';

/** The user decides with this button whether a dialog opens by itself, for example after each new item. */
export function autoShowCommand(setting: string, [onText, offText] = ['On', 'Off']): Command {
  const isOn = () => isSettingOn(setting);
  return {
    text: () => (isOn() ? onText : offText),
    caption: 'Auto',
    pressed: isOn,
    run() {
      setSetting(setting, isOn() ? 'No' : 'Yes');
      return saveSetting(setting);
    },
  };
}
