/*
 * Builds the commands with which pages locate, pack and unpack objects, given the page's own
 * actions, and holds the message and the page link that go with them.
 */
import { navigate } from '#core/navigation/navigate';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';

export const showNoObjectMessage = () => message.alert('No Object Item Selected', { title: 'Select Item' });

/** The address contains the table, because an object in the other one may have the same row ID. */
export const openObjectPage = (id: number, table: 'Code' | 'Remcost'): Promise<unknown> =>
  navigate.toPage(`object.html?table=${table}&id=${id}`);

type ObjectAction = (ids: readonly number[]) => unknown;

interface ObjectActions {
  locate: ObjectAction;
  pack: ObjectAction;
  unpack: ObjectAction;
}

/**
 * `getIds` is called at each tap, not when the list is built, so ticks that are set later still
 * count.
 */
export const tickedCommands = (getIds: () => number[], { locate, pack, unpack }: ObjectActions): Command[] => [
  { text: 'Locate', icon: 'extraLocation', badge: () => getIds().length, primary: true, run: () => locate(getIds()) },
  { text: 'Pack', icon: 'packing', run: () => pack(getIds()) },
  { text: 'Unpack', icon: 'sortUp', run: () => unpack(getIds()) },
];

/**
 * Just one of the two is enabled. `isPacked` is fixed here, so a changed row needs new commands.
 */
export const packCommands = (getIds: () => number[], isPacked: boolean, { pack, unpack }: ObjectActions): Command[] => [
  { text: 'Unpack', icon: 'sortUp', enabled: isPacked, run: () => unpack(getIds()) },
  { text: 'Pack', icon: 'packing', enabled: !isPacked, run: () => pack(getIds()) },
];
