import { createState } from '#session/current';
import type { Line } from './line';

/** No room or destination is chosen. */
export const ALL = 'All';
/** The lines that name none. */
export const BLANK = 'Blank';

export type FilterMode = 'ALL' | 'Rooms' | 'Destinations' | 'OFF';

/** Where the user stands: new lines go there, and the list shows what is there. */
export const selectedPlace = createState({
  room: ALL,
  /** By it the catalogue knows what is usual in the room. */
  roomCode: ALL,
  dest: ALL,
  /** The kinds of address that new lines come from and go to. */
  originAddress: '',
  destinationAddress: '',
  filter: 'ALL' as FilterMode,
});

/** Neither "All" nor "Blank" is ever written into a line. */
export const toStoredName = (name: string): string => (name === ALL || name === BLANK ? '' : name);

export const isInPlace = (chosen: string, name: string): boolean => chosen === ALL || toStoredName(chosen) === name;

/** Whether the chosen room and destination let a line into the list. */
export function createPlaceFilter(): (line: Line) => boolean {
  const { filter } = selectedPlace;
  const room = filter === 'ALL' || filter === 'Rooms' ? selectedPlace.room : ALL;
  const dest = filter === 'ALL' || filter === 'Destinations' ? selectedPlace.dest : ALL;
  return ({ rcroom, rcto }) => isInPlace(room, rcroom) && isInPlace(dest, rcto);
}
