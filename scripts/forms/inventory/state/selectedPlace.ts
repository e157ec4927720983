import { createState } from '#session/current';
import type { InventoryItem } from './line';

/** The selection "All": the list shows the items of all rooms, or with all destinations. */
export const ALL_PLACES = 'All';
/** The selection "Blank": the list shows the items without a room, or without a destination. */
export const NO_PLACE = 'Blank';

/** Whether the list is filtered by the selected room, the selected destination, both ("ALL") or neither ("OFF"). */
export type FilterMode = 'ALL' | 'Rooms' | 'Destinations' | 'OFF';

/**
 * The room and destination that the user has selected on the inventory screen. The list shows only items in this room
 * and with this destination, and new items get both.
 */
export const selectedPlace = createState({
  room: ALL_PLACES,
  /** The office's code for the room. The catalogue uses it to list the furniture that is usual there. */
  roomCode: ALL_PLACES,
  dest: ALL_PLACES,
  /** The kinds of address from which and to which new items are moved, such as "Uplift" and "Delivery". */
  originAddress: '',
  destinationAddress: '',
  /** Whether the list is filtered by the room, by the destination or by both. */
  filter: 'ALL' as FilterMode,
});

/** Returns the name of a selected room or destination as an item stores it. For "All" and "Blank", this is empty. */
export const toStoredPlaceName = (name: string): string => (name === ALL_PLACES || name === NO_PLACE ? '' : name);

/** Whether the stored room or destination of an item matches the selected one. */
export const isInPlace = (selectedName: string, storedName: string): boolean =>
  selectedName === ALL_PLACES || toStoredPlaceName(selectedName) === storedName;

/** Returns the function that decides whether an item is in the selected room and has the selected destination. */
export function createPlaceFilter(): (item: InventoryItem) => boolean {
  const { filter } = selectedPlace;
  const isFilteredByRoom = filter === 'ALL' || filter === 'Rooms';
  const isFilteredByDestination = filter === 'ALL' || filter === 'Destinations';
  const selectedRoom = isFilteredByRoom ? selectedPlace.room : ALL_PLACES;
  const selectedDestination = isFilteredByDestination ? selectedPlace.dest : ALL_PLACES;
  return ({ rcroom: room, rcto: destination }) =>
    isInPlace(selectedRoom, room) && isInPlace(selectedDestination, destination);
}
