import { createState } from '#session/current';
import type { InventoryItem } from './line';

export const ALL_PLACES = 'All';
/** With this selection, the list shows the items without a room, or without a destination. */
export const NO_PLACE = 'Blank';

/** "ALL" filters the list by the selected room and destination, "OFF" by neither. */
export type FilterMode = 'ALL' | 'Rooms' | 'Destinations' | 'OFF';

/** New items get this room and destination. The list can be filtered by them, too. */
export const selectedPlace = createState({
  room: ALL_PLACES,
  /** With this code, the catalogue finds the furniture that is usual in the room. */
  roomCode: ALL_PLACES,
  dest: ALL_PLACES,
  /** The kinds of the addresses between which new items are moved, such as "Uplift" and "Delivery". */
  originAddress: '',
  destinationAddress: '',
  filter: 'ALL' as FilterMode,
});

/** Returns an empty text for "All" and "Blank". */
export const toStoredPlaceName = (name: string): string => (name === ALL_PLACES || name === NO_PLACE ? '' : name);

export const isInPlace = (selectedName: string, storedName: string): boolean =>
  selectedName === ALL_PLACES || toStoredPlaceName(selectedName) === storedName;

export function createPlaceFilter(): (item: InventoryItem) => boolean {
  const { filter } = selectedPlace;
  const isFilteredByRoom = filter === 'ALL' || filter === 'Rooms';
  const isFilteredByDestination = filter === 'ALL' || filter === 'Destinations';
  const selectedRoom = isFilteredByRoom ? selectedPlace.room : ALL_PLACES;
  const selectedDestination = isFilteredByDestination ? selectedPlace.dest : ALL_PLACES;
  return ({ rcroom: room, rcto: destination }) =>
    isInPlace(selectedRoom, room) && isInPlace(selectedDestination, destination);
}
