import { message } from '#core/view/dialogs/message';
import { code } from '#records/codes/code';
import { setNewItemValues } from '#session/newItemValues';
import { addInventoryItems, getNewItemDefaults } from '../adding/addLines';
import { inventoryItems } from '../state/lines';
import { selectedPlace, toStoredPlaceName } from '../state/selectedPlace';
import type { PlaceEntry } from './placeLists';

const ADD_DEFAULTS_QUESTION = 'This Room has default inventory assigned. Would you like to add this inventory now?';

/** Skips entries that the catalogue no longer has. */
async function readDefaultFurniture({ ccode: roomCode, isCustom }: PlaceEntry) {
  const [room] = isCustom ? [] : await code.getByCode('Room', roomCode);
  const furnitureCodes = room?.cdefaultinventory.split(',') ?? [];
  const matches = await Promise.all(
    furnitureCodes.map((furnitureCode) => code.getByCode('Furniture', furnitureCode.trim())),
  );
  return matches.flatMap(([entry]) => entry ?? []);
}

/** Asks at each tap on the room, even if the furniture was added before. */
export async function offerDefaultFurniture(room: PlaceEntry, dest: string): Promise<void> {
  const furniture = await readDefaultFurniture(room);
  if (!furniture.length || !(await message.askYesNo(ADD_DEFAULTS_QUESTION, { title: 'Add Defaults?' }))) return;
  const { cdesc: roomName } = room;
  // Don't propose the last packer in another room, because somebody else may pack there.
  if (roomName !== selectedPlace.room) setNewItemValues({ lastPacker: '' });
  const request = { ...getNewItemDefaults(), room: toStoredPlaceName(roomName), dest: toStoredPlaceName(dest) };
  await inventoryItems.write((writer) => addInventoryItems(writer, furniture, request));
  await message.alert('Default Furniture loaded.', { title: 'Defaults Loaded' });
}
