import { message } from '#core/view/dialogs/message';
import { code } from '#records/codes/code';
import { bb } from '#session/bb';
import { addLines, getNewLineDefaults } from '../adding/addLines';
import { lines } from '../state/lines';
import { selectedPlace, toStoredName } from '../state/selectedPlace';
import type { PlaceEntry } from './placeLists';

const QUESTION = 'This Room has default inventory assigned. Would you like to add this inventory now?';

/** The catalogue's entries that the office expects in a room; one that it has dropped since is left out. */
async function usualFurniture({ ccode, isCustom }: PlaceEntry) {
  const [room] = isCustom ? [] : await code.getByCode('Room', ccode);
  const codes = room?.cdefaultinventory.split(',') ?? [];
  const found = await Promise.all(codes.map((one) => code.getByCode('Furniture', one.trim())));
  return found.flatMap(([entry]) => entry ?? []);
}

/** Asks at each tap on a room for which the office expects some. */
export async function offerDefaults(room: PlaceEntry, dest: string): Promise<void> {
  const furniture = await usualFurniture(room);
  if (!furniture.length || !(await message.askYesNo(QUESTION, { title: 'Add Defaults?' }))) return;
  if (room.cdesc !== selectedPlace.room) bb.set('lastPacker', '');
  const request = { ...getNewLineDefaults(), room: toStoredName(room.cdesc), dest: toStoredName(dest) };
  await lines.write((writer) => addLines(writer, furniture, request));
  await message.alert('Default Furniture loaded.', { title: 'Defaults Loaded' });
}
