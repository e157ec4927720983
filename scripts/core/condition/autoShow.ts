import { saveSetting } from '#core/user/settings';
import type { Command } from '#core/view/controls/commands';
import { isSettingOn, setSetting } from '#session/codes';

/** The switch in a window's foot that lets it open by itself after each item. It is a setting of the user. */
export function autoShow(setting: string, [on, off] = ['On', 'Off']): Command {
  const isOn = () => isSettingOn(setting);
  return {
    text: () => (isOn() ? on : off),
    caption: 'Auto',
    pressed: isOn,
    run() {
      setSetting(setting, isOn() ? 'No' : 'Yes');
      return saveSetting(setting);
    },
  };
}
