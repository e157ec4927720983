import { expect, test } from 'vitest';
import { code } from '#records/codes/code';
import { configureInventory, openEmptyInventory } from '../items/items.fixture';
import { selectedPlace } from '../state/selectedPlace';
import { catalogue } from './catalogue';

test('all is listed until "Room" is tapped in one; then a search stays there, where anything is usual', async () => {
  await openEmptyInventory();
  await code.save([
    { ctype: 'Furniture', ccode: 'LMP', cdesc: 'Lamp', cdeftype: 'HALLIV' },
    { ctype: 'Furniture', ccode: 'SET', cdesc: 'Settee', cdeftype: 'LIV' },
  ]);
  const shown = (roomCode: string, text: string) => {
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
    expect(shown('HAL', '')).toBe('Lamp,Settee');
  }
  await catalogue.setKind('Room');
  expect([shown('HAL', ''), shown('HAL', 'settee'), shown('Den', '')]).toEqual(['Lamp', 'Lamp', 'Lamp,Settee']);
});
