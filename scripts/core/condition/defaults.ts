import { signal } from '@preact/signals-core';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { bb } from '#session/bb';
import { setNewItemValues } from '#session/newItemValues';
import type { ConditionDraft } from './draft';

const CLEAR_QUESTION = 'Are you sure you want to clear the default values used when adding items';
const SET_QUESTION =
  'Are you sure you want to set the following values to default on the add of New Items?:\n\rCondition: %1\n\rPack Method: %2\n\rPacker: %3';

export function defaultsCommand(draft: ConditionDraft): Command {
  const hasDefaults = signal(!!bb.get('hasItemDefaults'));
  async function setDefaultCondition(): Promise<void> {
    const shouldClear = hasDefaults.value;
    const newDefaults = shouldClear ? [] : [draft.text, draft.packMethods.join(','), draft.packer];
    const options = { title: 'Set Default Record?', buttons: ['Yes', 'Cancel'], params: newDefaults };
    const isConfirmed = await message.askYesNo(shouldClear ? CLEAR_QUESTION : SET_QUESTION, options);
    if (!isConfirmed) return;
    const [defaultCondition = '', defaultPackMethod = '', defaultPacker = ''] = newDefaults;
    setNewItemValues({ defaultCondition, defaultPackMethod, defaultPacker, hasItemDefaults: !shouldClear });
    hasDefaults.value = !shouldClear;
  }
  return {
    text: () => (hasDefaults.value ? 'Clear Defaults' : 'Set Defaults'),
    pressed: () => hasDefaults.value,
    run: setDefaultCondition,
  };
}
