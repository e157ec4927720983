import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/layers/message';

export const tellNoItem = (text = 'No Item Selected'): Promise<true> => message.alert(text, { title: 'Select Item' });

type Action = (ids: readonly number[]) => unknown;

export interface Moves {
  locate: Action;
  pack: Action;
  unpack: Action;
}

/** What can be done to all ticked rows at once. */
export const tickedCommands = (ids: () => number[], { locate, pack, unpack }: Moves): Command[] => [
  { text: 'Locate', icon: 'extraLocation', badge: () => ids().length, primary: true, run: () => locate(ids()) },
  { text: 'Pack', icon: 'packing', run: () => pack(ids()) },
  { text: 'Unpack', icon: 'sortUp', run: () => unpack(ids()) },
];

/** The last two buttons of a row: one of them is greyed. */
export const packCommands = (ids: () => number[], isPacked: boolean, { pack, unpack }: Moves): Command[] => [
  { text: 'Unpack', icon: 'sortUp', enabled: isPacked, run: () => unpack(ids()) },
  { text: 'Pack', icon: 'packing', enabled: !isPacked, run: () => pack(ids()) },
];
