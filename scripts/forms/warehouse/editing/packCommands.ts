import { navigate } from '#core/navigation/navigate';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';

export const showNoObjectMessage = () => message.alert('No Object Item Selected', { title: 'Select Item' });

/** Opens the page of an object. The address contains its table, because the same row id exists in both tables. */
export const openObjectPage = (id: number, table: 'Code' | 'Remcost'): Promise<unknown> =>
  navigate.toPage(`object.html?table=${table}&id=${id}`);

type ObjectAction = (ids: readonly number[]) => unknown;

interface ObjectActions {
  locate: ObjectAction;
  pack: ObjectAction;
  unpack: ObjectAction;
}

/** Returns the buttons at the bottom of the page, which move, pack or unpack all ticked objects. */
export const tickedCommands = (getIds: () => number[], { locate, pack, unpack }: ObjectActions): Command[] => [
  { text: 'Locate', icon: 'extraLocation', badge: () => getIds().length, primary: true, run: () => locate(getIds()) },
  { text: 'Pack', icon: 'packing', run: () => pack(getIds()) },
  { text: 'Unpack', icon: 'sortUp', run: () => unpack(getIds()) },
];

/** Returns the buttons "Unpack" and "Pack" of an object. Only one of them is enabled. */
export const packCommands = (getIds: () => number[], isPacked: boolean, { pack, unpack }: ObjectActions): Command[] => [
  { text: 'Unpack', icon: 'sortUp', enabled: isPacked, run: () => unpack(getIds()) },
  { text: 'Pack', icon: 'packing', enabled: !isPacked, run: () => pack(getIds()) },
];
