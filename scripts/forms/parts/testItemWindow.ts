/*
 * Opens a window for editing an item and resolves to the changed item, or to undefined after
 * "Cancel". Each change puts a new item into the window's state, from which the content is drawn.
 */
import { html } from 'lit';
import { pickInput, textInput } from '#core/view/controls/inputs';
import { choose } from '#core/view/layers/actionSheet';
import { modals } from '#core/view/layers/modals';
import { drawable } from '#session/current';

export interface Item {
  tableID: number;
  name: string;
  room: string;
  quantity: string;
  volume: string;
}

export const rooms = ['Living room', 'Kitchen', 'Bedroom', 'Garage'];

/** A window with a state of its own for each opening. Answers the changed copy. */
export function askItem(item: Item): Promise<Item | undefined> {
  const state = drawable({ item, error: '' });
  // Makes a new item instead of writing into the old one, because the state starts with the
  // caller's own object. Any change also clears the error.
  const change = (part: Partial<Item>) => Object.assign(state, { item: { ...state.item, ...part }, error: '' });
  // If no room is chosen, the present one stays.
  const pickRoom = async () => change({ room: (await choose(rooms, 'Room')) ?? state.item.room });
  return modals.show<Item>((close) => {
    const { name, quantity, volume, room } = state.item;
    // Reads the item from the state when tapped. With an empty name, the window stays open and
    // shows the error.
    const save = () => {
      if (state.item.name) close(state.item);
      else state.error = 'Say what it is, such as "Sofa".';
    };
    return {
      title: 'Edit Item',
      content: html`
        ${textInput({ label: 'Description', value: name, error: state.error, change: (name) => change({ name }) })}
        ${textInput({ label: 'Quantity', value: quantity, change: (quantity) => change({ quantity }) })}
        ${textInput({ label: 'Volume (m³)', value: volume, change: (volume) => change({ volume }) })}
        ${pickInput({ label: 'Room', value: room, click: pickRoom })}`,
      buttons: [
        { text: 'Cancel', run: () => close() },
        { text: 'Save', run: save },
      ],
    };
  });
}
