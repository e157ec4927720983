import { saveSetting } from '#core/user/settings';
import type { Command } from '#core/view/controls/commands';
import { isSettingOn, setSetting } from '#session/codes';

/**
 * Returns the button "Auto" of a dialog, which switches a setting of the user on and off. While the setting is on, the
 * dialog opens by itself each time the user has added an item.
 */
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
