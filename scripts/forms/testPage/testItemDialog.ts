import { html } from 'lit';
import { pickInput, textInput } from '#core/view/controls/inputs';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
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

export function showItemDialog(item: SampleItem): Promise<SampleItem | undefined> {
  const state = createState({ item, error: '' });
  const updateItem = (values: Partial<SampleItem>) =>
    Object.assign(state, { item: { ...state.item, ...values }, error: '' });
  const chooseRoom = async () => updateItem({ room: (await showActionSheet(sampleRooms, 'Room')) ?? state.item.room });
  return modals.show<SampleItem>((close) => {
    const { name, quantity, volume, room } = state.item;
    const save = () => {
      if (state.item.name) close(state.item);
      else state.error = 'Say what it is, such as "Sofa".';
    };
    return {
      title: 'Edit Item',
      content: html`
        ${textInput({ label: 'Description', value: name, error: state.error, onChange: (name) => updateItem({ name }) })}
        ${textInput({ label: 'Quantity', value: quantity, onChange: (quantity) => updateItem({ quantity }) })}
        ${textInput({ label: 'Volume (m³)', value: volume, onChange: (volume) => updateItem({ volume }) })}
        ${pickInput({ label: 'Room', value: room, onClick: chooseRoom })}`,
      buttons: [
        { text: 'Cancel', run: () => close() },
        { text: 'Save', run: save },
      ],
    };
  });
}
