import { expect, test } from 'vitest';
import { code } from '#records/codes/code';
import { configureInventory, openEmptyInventory } from '../items/items.fixture';
import { selectedPlace } from '../state/selectedPlace';
import { catalogue } from './catalogue';

test('the catalogue lists all entries until "Room" is selected, then only those that are usual in the room, if any', async () => {
  await openEmptyInventory();
  await code.save([
    { ctype: 'Furniture', ccode: 'LMP', cdesc: 'Lamp', cdeftype: 'HALLIV' },
    { ctype: 'Furniture', ccode: 'SET', cdesc: 'Settee', cdeftype: 'LIV' },
  ]);
  const search = (roomCode: string, text: string) => {
    Object.assign(selectedPlace, { room: roomCode, roomCode });
    catalogue.entries.search(text);
    catalogue.updateEntries();
    return catalogue.entries.rows.map(({ cdesc }) => cdesc).join();
  };
  for (const InventoryDefaultListView of ['Room', '']) {
    configureInventory({ InventoryDefaultListView });
    selectedPlace.room = 'All';
    await catalogue.open();
    catalogue.showSelectedRoom();
    expect(search('HAL', '')).toBe('Lamp,Settee');
  }
  await catalogue.setKind('Room');
  expect([search('HAL', ''), search('HAL', 'settee'), search('Den', '')]).toEqual(['Lamp', 'Lamp', 'Lamp,Settee']);
});
