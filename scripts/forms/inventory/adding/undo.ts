import { signal } from '@preact/signals-core';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/layers/message';
import { translate } from '#session/language/translation';
import { lines } from '../state/lines';

/** The row ids of the lines that the user has added in this visit, the newest last. */
export const added = signal<readonly number[]>([]);

/** In turn: it takes back the tap before it, also when that is not stored yet. */
export const undoAdd = (): Promise<void> =>
  lines.write(async ({ del }) => {
    const line = lines.get(added.value.findLast(lines.get) ?? 0);
    if (!line) return;
    await del(line.tableID);
    message.popup(translate('Add of %1 Undone', translate(line.rcdesc)));
  });

export const undoCommand: Command = {
  text: 'Undo',
  icon: 'reply',
  enabled: () => added.value.findLast(lines.get) !== undefined,
  run: undoAdd,
};
