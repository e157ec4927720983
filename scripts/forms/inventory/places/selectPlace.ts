import { batch } from '@preact/signals-core';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { storage } from '#device/storage';
import { bb } from '#session/bb';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';
import { getText } from '#session/language/translation';
import { varcheck } from '#values/varcheck';
import { clearLastTap } from '../catalogue/lastTap';
import { scrollToActiveItem } from '../list/activeLine';
import { ALL_PLACES, type FilterMode, selectedPlace } from '../state/selectedPlace';
import { findRoomCode } from './placeLists';

const FILTER_STORAGE_KEY = 'RoomFilterMode';
const filterModes: FilterMode[] = ['OFF', 'Rooms', 'Destinations', 'ALL'];

/** Returns which filter for rooms and destinations the user has chosen on this device. */
export const getStoredPlaceFilter = (): FilterMode =>
  filterModes.find((mode) => mode === storage.get(FILTER_STORAGE_KEY)) ?? 'ALL';

/** Lets the user choose whether the inventory list shows only the items in the selected room and destination. */
export async function choosePlaceFilter(): Promise<void> {
  const choice = await showActionSheet(
    filterModes.map((mode) => ({ mode, text: `Filter ${mode}`, icon: mode === selectedPlace.filter ? 'check' : '' })),
  );
  if (!choice) return;
  selectedPlace.filter = choice.mode;
  storage.set(FILTER_STORAGE_KEY, choice.mode);
  scrollToActiveItem();
}

/**
 * Returns the default destination for the items of the current job. It depends on how the job is transported: "Sea
 * Freight" for a job that goes by sea. Returns "All" if the office has set none.
 */
function getDefaultDestination(): string {
  const findByCode = (kind: string, key?: string) =>
    getBufferList(kind).find(({ ccode }) => varcheck.match(ccode, key));
  const transportMethod = findByCode('Method', current.removal.rmethod);
  const destinationCode = transportMethod?.cdefaultview;
  return findByCode('Destination', destinationCode)?.cdesc || ALL_PLACES;
}

/** Resets the selection for a newly opened job: all rooms, and the default destination. */
export function resetSelectedPlace(): void {
  Object.assign(selectedPlace, {
    room: ALL_PLACES,
    roomCode: ALL_PLACES,
    dest: getDefaultDestination(),
    originAddress: getText('Uplift'),
    destinationAddress: 'Delivery',
  });
}

/** Selects the room and destination for new items. In another room, the last packer is no longer proposed. */
export function selectPlace(room: string, roomCode: string, dest: string): void {
  const hasChanged = room !== selectedPlace.room || dest !== selectedPlace.dest;
  batch(() => {
    if (room !== selectedPlace.room) bb.set('lastPacker', '');
    clearLastTap();
    Object.assign(selectedPlace, { room, roomCode, dest });
  });
  if (hasChanged) scrollToActiveItem();
}

/** Selects a room or destination that the user has tapped beside the list. A second tap selects all of them again. */
export function togglePlace(kind: 'Room' | 'Destination', name: string): void {
  const { room, roomCode, dest } = selectedPlace;
  if (kind === 'Destination') selectPlace(room, roomCode, name === dest ? ALL_PLACES : name);
  else if (name === room) selectPlace(ALL_PLACES, ALL_PLACES, dest);
  else selectPlace(name, findRoomCode(name), dest);
}
