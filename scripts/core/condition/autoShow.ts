import { saveSetting } from '#core/user/settings';
import type { Command } from '#core/view/controls/commands';
import { isYes, setSetting } from '#session/codes';

/** The switch in a window's foot that lets it open by itself after each item. It is a setting of the user. */
export function autoShow(setting: string, [on, off] = ['On', 'Off']) {
  const isOn = () => isYes(setting);
  function toggle(): Promise<void> {
    setSetting(setting, isOn() ? 'No' : 'Yes');
    return saveSetting(setting);
  }
  const command: Command = { text: () => (isOn() ? on : off), caption: 'Auto', pressed: isOn, run: toggle };
  return { isOn, toggle, command };
}
