import { drawable } from '#session/current';
import type { Line } from './line';

/** No room or destination is chosen. */
export const ALL = 'All';
/** The lines that name none. */
export const BLANK = 'Blank';

export type FilterMode = 'ALL' | 'Rooms' | 'Destinations' | 'OFF';

/** Where the user stands: new lines go there, and the list shows what is there. */
export const place = drawable({
  room: ALL,
  /** By it the catalogue knows what is usual in the room. */
  roomCode: ALL,
  dest: ALL,
  /** The kinds of address that new lines come from and go to. */
  origin: '',
  destination: '',
  filter: 'ALL' as FilterMode,
});

/** Neither "All" nor "Blank" is ever written into a line. */
export const storedName = (name: string): string => (name === ALL || name === BLANK ? '' : name);

export const isIn = (chosen: string, name: string): boolean => chosen === ALL || storedName(chosen) === name;

/** Whether the chosen room and destination let a line into the list. */
export function placeFilter(): (line: Line) => boolean {
  const { filter } = place;
  const room = filter === 'ALL' || filter === 'Rooms' ? place.room : ALL;
  const dest = filter === 'ALL' || filter === 'Destinations' ? place.dest : ALL;
  return ({ rcroom, rcto }) => isIn(room, rcroom) && isIn(dest, rcto);
}
