import { code } from '#records/codes/code';
import { getBuffer, getBufferList, getSetting } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import type { CodeRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { type InventoryLine, isCalculatedMaterial, isFurnitureOrPacking } from '../state/line';
import { inventoryLines } from '../state/lines';
import { ALL_PLACES, NO_PLACE, selectedPlace, toStoredPlaceName } from '../state/selectedPlace';
import { removeRoomNumber } from './roomNames';

/** A room or destination that the user can select. */
export interface PlaceEntry {
  ccode: string;
  /** The name. */
  cdesc: string;
  /** A text that the tile of a room shows instead of its name. */
  ccomments?: string;
  /** Whether only lines of this job have the room, and the office doesn't list it. */
  isCustom?: boolean;
}

export const allPlacesEntry: PlaceEntry = { ccode: ALL_PLACES, cdesc: ALL_PLACES };
const blankPlace: PlaceEntry = { ccode: '', cdesc: NO_PLACE };

const { compare } = new Intl.Collator(undefined, { numeric: true });
const compareNames = (a: PlaceEntry, b: PlaceEntry) => compare(translate(a.cdesc), translate(b.cdesc));

/**
 * Returns the office's rooms or destinations for the current job. Some of them are only for corporate jobs ("C") or
 * only for domestic ones ("D").
 */
function getPlacesForJob(kind: 'Room' | 'Destination'): CodeRow[] {
  const jobTypeRecord = getBuffer('Dom Type', current.removal.rtype).record;
  const jobClass = ({ Yes: 'C', No: 'D' } as Record<string, string>)[jobTypeRecord.ccost];
  return getBufferList(kind).filter(
    ({ cdesc, cdefault: requiredClass }) =>
      toStoredPlaceName(cdesc) && (!requiredClass || !jobClass || requiredClass === jobClass),
  );
}

const getItems = (): InventoryLine[] =>
  inventoryLines.all().filter((line) => isFurnitureOrPacking(line) && !isCalculatedMaterial(line));

/** Returns each name once that is not among the listed places. */
function findUnlistedNames(names: string[], listedPlaces: readonly PlaceEntry[]): string[] {
  const listedNames = new Set(listedPlaces.map(({ cdesc }) => cdesc));
  return [...new Set(names)].filter((name) => toStoredPlaceName(name) && !listedNames.has(name));
}

/**
 * Returns the office's code for a room. A room with a number, such as "Bedroom 2", has the code of "Bedroom", so that
 * the catalogue lists the same furniture for it.
 */
export function findRoomCode(name: string): string {
  const rooms = getBufferList('Room');
  const findCode = (roomName: string) => rooms.findLast(({ cdesc }) => cdesc === roomName)?.ccode;
  return findCode(name) ?? findCode(removeRoomNumber(name)) ?? removeRoomNumber(name);
}

/**
 * Returns the rooms that the user can select: "Blank", those of the office, and all others that the job's lines have.
 */
export function roomList(): PlaceEntry[] {
  const { rtype: jobType, rbrch: jobBranch } = current.removal;
  const officeRooms = getPlacesForJob('Room').filter(({ cextypes: excludedJobTypes, cbranches: branches }) => {
    const isExcluded = excludedJobTypes && jobType && excludedJobTypes.includes(jobType);
    return !isExcluded && (!branches || branches.includes(jobBranch));
  });
  const roomsOfLines = getItems().map(({ rcroom }) => rcroom);
  const customRooms = findUnlistedNames(roomsOfLines, officeRooms).map((cdesc) => ({
    ccode: findRoomCode(cdesc),
    cdesc,
    isCustom: true,
  }));
  return [blankPlace, ...[...officeRooms, ...customRooms].sort(compareNames)];
}

/** Returns the office's destinations for the job, in the order that the office has given them. */
export const getOfficeDestinations = (): CodeRow[] =>
  code
    .codeFilter('type', getPlacesForJob('Destination'))
    .toSorted((a, b) => compare(a.csort, b.csort) || compareNames(a, b));

/** Returns the destinations that the user can select: "Blank", those of the office, and others that the lines have. */
export function destList(): PlaceEntry[] {
  const officeDestinations = getOfficeDestinations();
  const destinationsOfLines = getItems().map(({ rcto }) => rcto);
  const customNames = findUnlistedNames(destinationsOfLines, officeDestinations);
  return [blankPlace, ...officeDestinations, ...customNames.map((cdesc) => ({ ccode: cdesc, cdesc }))];
}

const findStoredName = (places: readonly PlaceEntry[], typedName: string): string | undefined =>
  places.find(({ cdesc }) => varcheck.match(translate(cdesc), typedName))?.cdesc;

/**
 * Returns the name to store for a room that the user has typed. If the room exists already, this is its stored name,
 * even if they have typed it in their language or in small letters: "schlafzimmer 2" is stored as "Bedroom 2". While a
 * room is being renamed, its current name is left out, so that the user can correct its capitals.
 */
export function findStoredRoomName(typedName: string, nameBeforeRenaming?: string): string {
  const otherRooms = roomList().filter(({ cdesc }) => cdesc !== nameBeforeRenaming);
  const rooms = [...getBufferList('Room'), ...otherRooms];
  const typedNameWithoutNumber = removeRoomNumber(typedName);
  const storedNameWithoutNumber = findStoredName(rooms, typedNameWithoutNumber);
  const typedNumber = typedName.slice(typedNameWithoutNumber.length);
  return (
    findStoredName(rooms, typedName) ?? (storedNameWithoutNumber ? storedNameWithoutNumber + typedNumber : typedName)
  );
}

export const findStoredDestName = (typedName: string): string => findStoredName(destList(), typedName) ?? typedName;

/**
 * Returns the rooms or destinations that a tablet lists beside the inventory. These are the ones that are in use, and
 * the selected one. Some offices want all of theirs in the list too.
 */
export function getSideListNames(kind: 'Room' | 'Destination'): string[] {
  const officePlaces = getSetting('ShowDefaultRooms').check('yes')
    ? code.codeFilter('type', getPlacesForJob(kind))
    : [];
  const usedNames = getItems().flatMap(({ rcroom, rcto }) => (rcroom ? [kind === 'Room' ? rcroom : rcto] : []));
  const selectedName = kind === 'Room' ? selectedPlace.room : selectedPlace.dest;
  const names = [...officePlaces.map(({ cdesc }) => cdesc), ...usedNames, selectedName];
  return [NO_PLACE, ...findUnlistedNames(names, []).sort((a, b) => compare(translate(a), translate(b)))];
}
