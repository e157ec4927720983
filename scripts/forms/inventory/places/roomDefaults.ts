import { message } from '#core/view/layers/message';
import { code } from '#records/codes/code';
import { bb } from '#session/bb';
import { current, userKey } from '#session/current';
import { addIn, requestHere } from '../adding/addLines';
import { type Line, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { place, storedName } from '../state/place';
import { screen } from '../state/screen';
import type { PlaceEntry } from './placeLists';

const QUESTION = 'This Room has default inventory assigned. Would you like to add this inventory now?';

/** The catalogue's entries that the office expects in a room; one that it has dropped since is left out. */
async function usualFurniture({ ccode, isCustom }: PlaceEntry) {
  const [room] = isCustom ? [] : await code.getByCode('Room', ccode);
  const codes = room?.cdefaultinventory.split(',') ?? [];
  const found = await Promise.all(codes.map((one) => code.getByCode('Furniture', one.trim())));
  return found.flatMap(([entry]) => entry ?? []);
}

const offered = new Set<string>();

/** Each room of an inventory is offered its furniture once, and none that has some of it. */
export async function offerDefaults(room: PlaceEntry, dest: string): Promise<void> {
  const key = [userKey(), current.removal.tableID, screen.mode, room.cdesc].join();
  if (offered.has(key)) return;
  offered.add(key);
  const furniture = await usualFurniture(room);
  const isUsual = ({ inid }: Line) => furniture.some(({ ccode }) => ccode === inid);
  const isFurnished = lines
    .all()
    .some((line) => line.rcroom === room.cdesc && modeOf(line) === screen.mode && isUsual(line));
  if (!furniture.length || isFurnished || !(await message.agrees(QUESTION, { title: 'Add Defaults?' }))) return;
  if (room.cdesc !== place.room) bb.set('lastPacker', '');
  const request = { ...requestHere(), room: storedName(room.cdesc), dest: storedName(dest) };
  await lines.write((writer) => addIn(writer, furniture, request));
  await message.alert('Default Furniture loaded.', { title: 'Defaults Loaded' });
}
