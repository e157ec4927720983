import { signal } from '@preact/signals-core';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { bb } from '#session/bb';
import type { ConditionDraft } from './draft';

declare module '#session/bb' {
  interface BlackboardValues {
    /** What new inventory lines start with; the methods are codes with commas. */
    defaultCondition: string;
    defaultPackMethod: string;
    defaultPacker: string;
    /** They count as set even when all three are empty. */
    hasItemDefaults: boolean;
  }
}

const CLEAR = 'Are you sure you want to clear the default values used when adding items';
const SET =
  'Are you sure you want to set the following values to default on the add of New Items?:\n\rCondition: %1\n\rPack Method: %2\n\rPacker: %3';

/** Sets what stands in the window as the start of new items, or clears what was set. */
export function defaultsCommand(draft: ConditionDraft): Command {
  const isSet = signal(!!bb.get('hasItemDefaults'));
  async function setDefaultCondition(): Promise<void> {
    const clears = isSet.value;
    const params = clears ? [] : [draft.text, draft.methods.join(','), draft.packer];
    const options = { title: 'Set Default Record?', buttons: ['Yes', 'Cancel'], params };
    if (!(await message.askYesNo(clears ? CLEAR : SET, options))) return;
    const [text = '', methods = '', packer = ''] = params;
    bb.set('defaultCondition', text);
    bb.set('defaultPackMethod', methods);
    bb.set('defaultPacker', packer);
    bb.set('hasItemDefaults', !clears);
    isSet.value = !clears;
  }
  return {
    text: () => (isSet.value ? 'Clear Defaults' : 'Set Defaults'),
    pressed: () => isSet.value,
    run: setDefaultCondition,
  };
}
