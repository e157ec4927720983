import { html } from 'lit';
import { pickInput, textInput } from '#core/view/controls/inputs';
import { choose } from '#core/view/dialogs/actionSheet';
import { modals } from '#core/view/dialogs/modals';
import { createState } from '#session/current';

export interface SampleItem {
  tableID: number;
  name: string;
  room: string;
  quantity: string;
  volume: string;
}

export const sampleRooms = ['Living room', 'Kitchen', 'Bedroom', 'Garage'];

/** A window with a state of its own for each opening. Answers the changed copy. */
export function showItemDialog(item: SampleItem): Promise<SampleItem | undefined> {
  const state = createState({ item, error: '' });
  const change = (part: Partial<SampleItem>) => Object.assign(state, { item: { ...state.item, ...part }, error: '' });
  const pickRoom = async () => change({ room: (await choose(sampleRooms, 'Room')) ?? state.item.room });
  return modals.show<SampleItem>((close) => {
    const { name, quantity, volume, room } = state.item;
    const save = () => {
      if (state.item.name) close(state.item);
      else state.error = 'Say what it is, such as "Sofa".';
    };
    return {
      title: 'Edit Item',
      content: html`
        ${textInput({ label: 'Description', value: name, error: state.error, onChange: (name) => change({ name }) })}
        ${textInput({ label: 'Quantity', value: quantity, onChange: (quantity) => change({ quantity }) })}
        ${textInput({ label: 'Volume (m³)', value: volume, onChange: (volume) => change({ volume }) })}
        ${pickInput({ label: 'Room', value: room, onClick: pickRoom })}`,
      buttons: [
        { text: 'Cancel', run: () => close() },
        { text: 'Save', run: save },
      ],
    };
  });
}
