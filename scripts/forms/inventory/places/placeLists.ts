import { code } from '#records/codes/code';
import { getBuffer, getBufferList, getSetting } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import type { ReferenceRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { type InventoryItem, isCalculatedMaterial, isFurnitureOrPacking } from '../state/line';
import { inventoryItems } from '../state/lines';
import { ALL_PLACES, NO_PLACE, selectedPlace, toStoredPlaceName } from '../state/selectedPlace';
import { removeRoomNumber } from './roomNames';

/** A room or destination that the user can select. */
export interface PlaceEntry {
  ccode: string;
  /** The name. */
  cdesc: string;
  /** A text that the tile of a room shows instead of its name. */
  ccomments?: string;
  /** Whether the office doesn't list the room, so that it exists only in items of this job. */
  isCustom?: boolean;
}

export const allPlacesEntry: PlaceEntry = { ccode: ALL_PLACES, cdesc: ALL_PLACES };
const blankPlace: PlaceEntry = { ccode: '', cdesc: NO_PLACE };

const { compare } = new Intl.Collator(undefined, { numeric: true });
const compareNames = (a: PlaceEntry, b: PlaceEntry) => compare(translate(a.cdesc), translate(b.cdesc));

/**
 * Returns the rooms or destinations that the office has set up for jobs like the current one. Some of them are only for
 * corporate jobs ("C"), others only for domestic ones ("D").
 */
function getPlacesForJob(kind: 'Room' | 'Destination'): ReferenceRow[] {
  const { ccost: corporateFlag } = getBuffer('Dom Type', current.removal.rtype).record;
  const jobClass = ({ Yes: 'C', No: 'D' } as Record<string, string>)[corporateFlag];
  return getBufferList(kind).filter(({ cdesc: name, cdefault: requiredClass }) => {
    const isForAllJobs = !requiredClass || !jobClass;
    return toStoredPlaceName(name) && (isForAllJobs || requiredClass === jobClass);
  });
}

/** Returns the furniture and cartons of the job, estimated and actual. */
const getFurnitureAndCartons = (): InventoryItem[] =>
  inventoryItems.all().filter((item) => isFurnitureOrPacking(item) && !isCalculatedMaterial(item));

/** Returns the names that are not among the listed places, each only once. */
function findUnlistedNames(names: string[], listedPlaces: readonly PlaceEntry[]): string[] {
  const listedNames = new Set(listedPlaces.map(({ cdesc: name }) => name));
  return [...new Set(names)].filter((name) => toStoredPlaceName(name) && !listedNames.has(name));
}

/**
 * Returns the office's code for a room. A room with a number, such as "Bedroom 2", has the code of "Bedroom", so that
 * the catalogue lists the same furniture for it.
 */
export function findRoomCode(name: string): string {
  const rooms = getBufferList('Room');
  const findCode = (roomName: string) => rooms.findLast(({ cdesc: listedName }) => listedName === roomName)?.ccode;
  return findCode(name) ?? findCode(removeRoomNumber(name)) ?? removeRoomNumber(name);
}

/**
 * Returns the rooms that the user can select: "Blank", those of the office, and others that items of the job are in.
 */
export function roomList(): PlaceEntry[] {
  const { rtype: jobType, rbrch: jobBranch } = current.removal;
  const officeRooms = getPlacesForJob('Room').filter(({ cextypes: excludedJobTypes, cbranches: branches }) => {
    const isExcluded = excludedJobTypes && jobType && excludedJobTypes.includes(jobType);
    return !isExcluded && (!branches || branches.includes(jobBranch));
  });
  const roomsOfItems = getFurnitureAndCartons().map(({ rcroom: room }) => room);
  const customRooms = findUnlistedNames(roomsOfItems, officeRooms).map((name) => ({
    ccode: findRoomCode(name),
    cdesc: name,
    isCustom: true,
  }));
  return [blankPlace, ...[...officeRooms, ...customRooms].sort(compareNames)];
}

/** Returns the destinations that the office has set up for jobs like the current one, in the order of the office. */
export const getOfficeDestinations = (): ReferenceRow[] =>
  code
    .codeFilter('type', getPlacesForJob('Destination'))
    .toSorted((a, b) => compare(a.csort, b.csort) || compareNames(a, b));

/**
 * Returns the destinations that the user can select: "Blank", those of the office, and others that items of the job
 * have.
 */
export function destList(): PlaceEntry[] {
  const officeDestinations = getOfficeDestinations();
  const destinationsOfItems = getFurnitureAndCartons().map(({ rcto: destination }) => destination);
  const customNames = findUnlistedNames(destinationsOfItems, officeDestinations);
  return [blankPlace, ...officeDestinations, ...customNames.map((name) => ({ ccode: name, cdesc: name }))];
}

/** Returns the stored name of a room or destination whose name the user has typed in their language. */
const findStoredName = (places: readonly PlaceEntry[], typedName: string): string | undefined =>
  places.find(({ cdesc: storedName }) => varcheck.match(translate(storedName), typedName))?.cdesc;

/**
 * Converts a room name that the user has typed to the name under which the room is stored. If the room exists already,
 * this is its exact name, even if the user has typed it in their language or in small letters: "schlafzimmer 2" is
 * stored as "Bedroom 2". If the user renames a room, pass its old name as `nameBeforeRenaming`, so that they can change
 * small letters to capitals.
 */
export function findStoredRoomName(typedName: string, nameBeforeRenaming?: string): string {
  const otherRooms = roomList().filter(({ cdesc: name }) => name !== nameBeforeRenaming);
  const rooms = [...getBufferList('Room'), ...otherRooms];
  const typedNameWithoutNumber = removeRoomNumber(typedName);
  const storedNameWithoutNumber = findStoredName(rooms, typedNameWithoutNumber);
  const typedNumber = typedName.slice(typedNameWithoutNumber.length);
  return (
    findStoredName(rooms, typedName) ?? (storedNameWithoutNumber ? storedNameWithoutNumber + typedNumber : typedName)
  );
}

/** Converts the name of a destination that the user has typed to the name under which it is stored. */
export const findStoredDestName = (typedName: string): string => findStoredName(destList(), typedName) ?? typedName;

/**
 * Returns the names of the rooms or destinations that a tablet lists beside the inventory: those that items of the job
 * have, and the selected one. With the setting `ShowDefaultRooms`, the list also has all others of the office.
 */
export function getSideListNames(kind: 'Room' | 'Destination'): string[] {
  // `codeFilter` leaves out places that are only for other types of jobs.
  const officePlaces = getSetting('ShowDefaultRooms').check('yes')
    ? code.codeFilter('type', getPlacesForJob(kind))
    : [];
  const itemsInRooms = getFurnitureAndCartons().filter(({ rcroom: room }) => room);
  const usedNames = itemsInRooms.map(({ rcroom: room, rcto: destination }) => (kind === 'Room' ? room : destination));
  const selectedName = kind === 'Room' ? selectedPlace.room : selectedPlace.dest;
  const names = [...officePlaces.map(({ cdesc: name }) => name), ...usedNames, selectedName];
  return [NO_PLACE, ...findUnlistedNames(names, []).sort((a, b) => compare(translate(a), translate(b)))];
}
