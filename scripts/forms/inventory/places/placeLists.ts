import { code } from '#records/codes/code';
import { getBuffer, getBufferList, getSetting } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import type { CodeRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { isFurnitureOrPacking, type Line } from '../state/line';
import { lines } from '../state/lines';
import { ALL, BLANK, selectedPlace, toStoredName } from '../state/selectedPlace';
import { removeRoomNumber } from './roomNames';

/** A room or destination to choose. */
export interface PlaceEntry {
  ccode: string;
  cdesc: string;
  /** Stands on a room's tile in the place of its name. */
  ccomments?: string;
  /** A room that stands on the job's lines, and is none of the office's. */
  isCustom?: boolean;
}

export const allPlaces: PlaceEntry = { ccode: ALL, cdesc: ALL };
const blank: PlaceEntry = { ccode: '', cdesc: BLANK };

const { compare } = new Intl.Collator(undefined, { numeric: true });
const byName = (a: PlaceEntry, b: PlaceEntry) => compare(translate(a.cdesc), translate(b.cdesc));

/** Rooms and destinations may be meant for corporate or for domestic jobs only. */
function suitable(kind: 'Room' | 'Destination'): CodeRow[] {
  const jobClass = ({ Yes: 'C', No: 'D' } as Record<string, string>)[
    getBuffer('Dom Type', current.removal.rtype).record.ccost
  ];
  return getBufferList(kind).filter(
    ({ cdesc, cdefault }) => toStoredName(cdesc) && (!cdefault || !jobClass || cdefault === jobClass),
  );
}

const goods = (): Line[] => lines.all().filter((line) => isFurnitureOrPacking(line) && line.rcautocreate !== 'Y');

function unlisted(names: string[], listed: readonly PlaceEntry[]): string[] {
  const known = new Set(listed.map(({ cdesc }) => cdesc));
  return [...new Set(names)].filter((name) => toStoredName(name) && !known.has(name));
}

/** "Bedroom 2" holds what a bedroom holds. */
export function findRoomCode(name: string): string {
  const rooms = getBufferList('Room');
  const named = (wanted: string) => rooms.findLast(({ cdesc }) => cdesc === wanted)?.ccode;
  return named(name) ?? named(removeRoomNumber(name)) ?? removeRoomNumber(name);
}

/** "Blank", then the office's rooms for this job together with those that its lines name. */
export function roomList(): PlaceEntry[] {
  const { rtype, rbrch } = current.removal;
  const offered = suitable('Room').filter(
    ({ cextypes, cbranches }) =>
      !(cextypes && rtype && cextypes.includes(rtype)) && (!cbranches || cbranches.includes(rbrch)),
  );
  const custom = unlisted(
    goods().map(({ rcroom }) => rcroom),
    offered,
  );
  return [
    blank,
    ...[...offered, ...custom.map((cdesc) => ({ ccode: findRoomCode(cdesc), cdesc, isCustom: true }))].sort(byName),
  ];
}

/** The office's destinations for this job, in its order. */
export const getOfficeDestinations = (): CodeRow[] =>
  code.codeFilter('type', suitable('Destination')).toSorted((a, b) => compare(a.csort, b.csort) || byName(a, b));

/** "Blank", the office's destinations, then those that only the job's lines name. */
export function destList(): PlaceEntry[] {
  const offered = getOfficeDestinations();
  const custom = unlisted(
    goods().map(({ rcto }) => rcto),
    offered,
  );
  return [blank, ...offered, ...custom.map((cdesc) => ({ ccode: cdesc, cdesc }))];
}

const nameIn = (entries: readonly PlaceEntry[], typed: string): string | undefined =>
  entries.find(({ cdesc }) => varcheck.match(translate(cdesc), typed))?.cdesc;

/**
 * The name that a room has already, where the user has typed it in his language and letters, with the number that he
 * gave it. One that is being `renamed` may get other letters.
 */
export function findStoredRoomName(typed: string, renamed?: string): string {
  const others = roomList().filter(({ cdesc }) => cdesc !== renamed);
  const [rooms, base] = [[...getBufferList('Room'), ...others], removeRoomNumber(typed)];
  const known = nameIn(rooms, base);
  return nameIn(rooms, typed) ?? (known ? known + typed.slice(base.length) : typed);
}

export const findStoredDestName = (typed: string): string => nameIn(destList(), typed) ?? typed;

/** The names beside a tablet's list: those in use and the chosen one, and the office's where it wants them all. */
export function getSideListNames(kind: 'Room' | 'Destination'): string[] {
  const offered = getSetting('ShowDefaultRooms').check('yes') ? code.codeFilter('type', suitable(kind)) : [];
  const used = goods().flatMap(({ rcroom, rcto }) => (rcroom ? [kind === 'Room' ? rcroom : rcto] : []));
  const names = [
    ...offered.map(({ cdesc }) => cdesc),
    ...used,
    kind === 'Room' ? selectedPlace.room : selectedPlace.dest,
  ];
  return [BLANK, ...unlisted(names, []).sort((a, b) => compare(translate(a), translate(b)))];
}
