import { batch } from '@preact/signals-core';
import { choose } from '#core/view/layers/actionSheet';
import { storage } from '#device/storage';
import { bb } from '#session/bb';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';
import { getText } from '#session/language/translation';
import { varcheck } from '#values/varcheck';
import { forgetTap } from '../catalogue/tapped';
import { rescroll } from '../list/focus';
import { ALL, type FilterMode, place } from '../state/place';
import { roomCodeOf } from './placeLists';

const REMEMBERED = 'RoomFilterMode';
const modes: FilterMode[] = ['OFF', 'Rooms', 'Destinations', 'ALL'];

export const storedFilter = (): FilterMode => modes.find((mode) => mode === storage.get(REMEMBERED)) ?? 'ALL';

export async function chooseFilter(): Promise<void> {
  const choice = await choose(
    modes.map((mode) => ({ mode, text: `Filter ${mode}`, icon: mode === place.filter ? 'check' : '' })),
  );
  if (!choice) return;
  place.filter = choice.mode;
  storage.set(REMEMBERED, choice.mode);
  rescroll();
}

/** Goods of a sea freight job go by sea, until the user says otherwise. */
function destinationOfMethod(): string {
  const coded = (kind: string, key?: string) => getBufferList(kind).find(({ ccode }) => varcheck.match(ccode, key));
  return coded('Destination', coded('Method', current.removal.rmethod)?.cdefaultview)?.cdesc || ALL;
}

export function resetPlace(): void {
  Object.assign(place, {
    room: ALL,
    roomCode: ALL,
    dest: destinationOfMethod(),
    origin: getText('Uplift'),
    destination: 'Delivery',
  });
}

export function goTo(room: string, roomCode: string, dest: string): void {
  const hasMoved = room !== place.room || dest !== place.dest;
  batch(() => {
    if (room !== place.room) bb.set('lastPacker', '');
    forgetTap();
    Object.assign(place, { room, roomCode, dest });
  });
  if (hasMoved) rescroll();
}

/** A second tap on the chosen name beside the list shows all again. */
export function tapSide(kind: 'Room' | 'Destination', name: string): void {
  const { room, roomCode, dest } = place;
  if (kind === 'Destination') goTo(room, roomCode, name === dest ? ALL : name);
  else if (name === room) goTo(ALL, ALL, dest);
  else goTo(name, roomCodeOf(name), dest);
}
