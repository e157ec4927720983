import { expect, test } from 'vitest';
import { code } from '#records/codes/code';
import { openJob } from '../items/items.fixture';
import { place } from '../state/place';
import { catalogue } from './catalogue';

test('a search stays in the room; where nothing is usual, all is listed', async () => {
  await openJob();
  await code.save([
    { ctype: 'Furniture', ccode: 'LMP', cdesc: 'Lamp', cdeftype: 'HALLIV' },
    { ctype: 'Furniture', ccode: 'SET', cdesc: 'Settee', cdeftype: 'LIV' },
  ]);
  await catalogue.setKind('Room');
  const shown = (roomCode: string, text: string) => {
    place.roomCode = roomCode;
    catalogue.entries.search(text);
    catalogue.fill();
    return catalogue.entries.rows.map(({ cdesc }) => cdesc).join();
  };
  expect([shown('HAL', ''), shown('HAL', 'settee'), shown('Den', '')]).toEqual(['Lamp', 'Lamp', 'Lamp,Settee']);
});
