import { batch } from '@preact/signals-core';
import { choose } from '#core/view/dialogs/actionSheet';
import { storage } from '#device/storage';
import { bb } from '#session/bb';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';
import { getText } from '#session/language/translation';
import { varcheck } from '#values/varcheck';
import { clearLastTap } from '../catalogue/lastTap';
import { scrollToActiveLine } from '../list/activeLine';
import { ALL, type FilterMode, selectedPlace } from '../state/selectedPlace';
import { findRoomCode } from './placeLists';

const REMEMBERED = 'RoomFilterMode';
const modes: FilterMode[] = ['OFF', 'Rooms', 'Destinations', 'ALL'];

export const loadFilter = (): FilterMode => modes.find((mode) => mode === storage.get(REMEMBERED)) ?? 'ALL';

export async function chooseFilter(): Promise<void> {
  const choice = await choose(
    modes.map((mode) => ({ mode, text: `Filter ${mode}`, icon: mode === selectedPlace.filter ? 'check' : '' })),
  );
  if (!choice) return;
  selectedPlace.filter = choice.mode;
  storage.set(REMEMBERED, choice.mode);
  scrollToActiveLine();
}

/** Goods of a sea freight job go by sea, until the user says otherwise. */
function destinationOfMethod(): string {
  const coded = (kind: string, key?: string) => getBufferList(kind).find(({ ccode }) => varcheck.match(ccode, key));
  return coded('Destination', coded('Method', current.removal.rmethod)?.cdefaultview)?.cdesc || ALL;
}

export function resetSelectedPlace(): void {
  Object.assign(selectedPlace, {
    room: ALL,
    roomCode: ALL,
    dest: destinationOfMethod(),
    originAddress: getText('Uplift'),
    destinationAddress: 'Delivery',
  });
}

export function selectPlace(room: string, roomCode: string, dest: string): void {
  const hasMoved = room !== selectedPlace.room || dest !== selectedPlace.dest;
  batch(() => {
    if (room !== selectedPlace.room) bb.set('lastPacker', '');
    clearLastTap();
    Object.assign(selectedPlace, { room, roomCode, dest });
  });
  if (hasMoved) scrollToActiveLine();
}

/** A second tap on the chosen name beside the list shows all again. */
export function togglePlace(kind: 'Room' | 'Destination', name: string): void {
  const { room, roomCode, dest } = selectedPlace;
  if (kind === 'Destination') selectPlace(room, roomCode, name === dest ? ALL : name);
  else if (name === room) selectPlace(ALL, ALL, dest);
  else selectPlace(name, findRoomCode(name), dest);
}
