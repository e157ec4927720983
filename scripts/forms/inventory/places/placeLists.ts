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

export interface PlaceEntry {
  ccode: string;
  /** The name. */
  cdesc: string;
  /** A text that the tile of a room shows instead of its name. */
  ccomments?: string;
  /** The office doesn't list this room, so it only exists in the items of this job. */
  isCustom?: boolean;
}

export const allPlacesEntry: PlaceEntry = { ccode: ALL_PLACES, cdesc: ALL_PLACES };
const blankPlace: PlaceEntry = { ccode: '', cdesc: NO_PLACE };

const { compare } = new Intl.Collator(undefined, { numeric: true });
const compareNames = (a: PlaceEntry, b: PlaceEntry) => compare(translate(a.cdesc), translate(b.cdesc));

/** Some places are only for corporate jobs ("C"), others only for domestic ones ("D"). */
function getPlacesForJob(kind: 'Room' | 'Destination'): ReferenceRow[] {
  const { ccost: corporateFlag } = getBuffer('Dom Type', current.removal.rtype).record;
  const jobClass = ({ Yes: 'C', No: 'D' } as Record<string, string>)[corporateFlag];
  return getBufferList(kind).filter(({ cdesc: name, cdefault: requiredClass }) => {
    const isForAllJobs = !requiredClass || !jobClass;
    return toStoredPlaceName(name) && (isForAllJobs || requiredClass === jobClass);
  });
}

const getFurnitureAndCartons = (): InventoryItem[] =>
  inventoryItems.all().filter((item) => isFurnitureOrPacking(item) && !isCalculatedMaterial(item));

function findUnlistedNames(names: string[], listedPlaces: readonly PlaceEntry[]): string[] {
  const listedNames = new Set(listedPlaces.map(({ cdesc: name }) => name));
  return [...new Set(names)].filter((name) => toStoredPlaceName(name) && !listedNames.has(name));
}

/** Unless the office lists "Bedroom 2", it has the code of "Bedroom", so the catalogue lists the same furniture. */
export function findRoomCode(name: string): string {
  const rooms = getBufferList('Room');
  const findCode = (roomName: string) => rooms.findLast(({ cdesc: listedName }) => listedName === roomName)?.ccode;
  return findCode(name) ?? findCode(removeRoomNumber(name)) ?? removeRoomNumber(name);
}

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

/** `codeFilter` leaves out places that are only for other types of jobs. */
export const getOfficeDestinations = (): ReferenceRow[] =>
  code
    .codeFilter('type', getPlacesForJob('Destination'))
    .toSorted((a, b) => compare(a.csort, b.csort) || compareNames(a, b));

export function destList(): PlaceEntry[] {
  const officeDestinations = getOfficeDestinations();
  const destinationsOfItems = getFurnitureAndCartons().map(({ rcto: destination }) => destination);
  const customNames = findUnlistedNames(destinationsOfItems, officeDestinations);
  return [blankPlace, ...officeDestinations, ...customNames.map((name) => ({ ccode: name, cdesc: name }))];
}

const findStoredName = (places: readonly PlaceEntry[], typedName: string): string | undefined =>
  places.find(({ cdesc: storedName }) => varcheck.match(translate(storedName), typedName))?.cdesc;

/**
 * A German user may type "schlafzimmer 2", which is stored as "Bedroom 2". When a room is renamed, pass its old name,
 * so that the user can change small letters to capitals.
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

export const findStoredDestName = (typedName: string): string => findStoredName(destList(), typedName) ?? typedName;

export function getSideListNames(kind: 'Room' | 'Destination'): string[] {
  const officePlaces = getSetting('ShowDefaultRooms').check('yes')
    ? code.codeFilter('type', getPlacesForJob(kind))
    : [];
  const itemsInRooms = getFurnitureAndCartons().filter(({ rcroom: room }) => room);
  const usedNames = itemsInRooms.map(({ rcroom: room, rcto: destination }) => (kind === 'Room' ? room : destination));
  const selectedName = kind === 'Room' ? selectedPlace.room : selectedPlace.dest;
  const names = [...officePlaces.map(({ cdesc: name }) => name), ...usedNames, selectedName];
  return [NO_PLACE, ...findUnlistedNames(names, []).sort((a, b) => compare(translate(a), translate(b)))];
}
