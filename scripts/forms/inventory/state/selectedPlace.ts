import { createState } from '#session/current';
import type { InventoryLine } from './line';

/** The user has selected no room, or no destination. The list shows all of them. */
export const ALL_PLACES = 'All';
/** The user has selected the lines without a room, or without a destination. */
export const NO_PLACE = 'Blank';

/** Whether the list is filtered by the selected room, the selected destination, both ("ALL") or neither ("OFF"). */
export type FilterMode = 'ALL' | 'Rooms' | 'Destinations' | 'OFF';

/**
 * The room and destination that the user has selected. New lines get them, and the list shows the lines that have them.
 */
export const selectedPlace = createState({
  room: ALL_PLACES,
  /** The office's code for the room. The catalogue uses it to list the furniture that is usual there. */
  roomCode: ALL_PLACES,
  dest: ALL_PLACES,
  /** The kinds of address from which and to which new lines are moved, such as "Uplift" and "Delivery". */
  originAddress: '',
  destinationAddress: '',
  filter: 'ALL' as FilterMode,
});

/** Returns the room or destination to store. It is an empty text for "All" and "Blank", which are only selections. */
export const toStoredPlaceName = (name: string): string => (name === ALL_PLACES || name === NO_PLACE ? '' : name);

export const isInPlace = (selectedName: string, storedName: string): boolean =>
  selectedName === ALL_PLACES || toStoredPlaceName(selectedName) === storedName;

/** Returns the function that decides whether a line is in the selected room and has the selected destination. */
export function createPlaceFilter(): (line: InventoryLine) => boolean {
  const { filter } = selectedPlace;
  const room = filter === 'ALL' || filter === 'Rooms' ? selectedPlace.room : ALL_PLACES;
  const dest = filter === 'ALL' || filter === 'Destinations' ? selectedPlace.dest : ALL_PLACES;
  return ({ rcroom, rcto }) => isInPlace(room, rcroom) && isInPlace(dest, rcto);
}
