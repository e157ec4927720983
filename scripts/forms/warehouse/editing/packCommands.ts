import { navigate } from '#core/navigation/navigate';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';

export const showNoObjectMessage = () => message.alert('No Object Item Selected', { title: 'Select Item' });

/** The address names the object: the way back from another page must not find some other row under its id. */
export const openObjectPage = (id: number, table: 'Code' | 'Remcost'): Promise<unknown> =>
  navigate.toPage(`object.html?table=${table}&id=${id}`);

type Action = (ids: readonly number[]) => unknown;

interface Moves {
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
