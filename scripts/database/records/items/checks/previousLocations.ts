import type { JobLine } from '#database/rows';
import { storage } from '#device/storage';
import { currentUserKey } from '#session/current';

/*
 * An item that is found in an inventory check, such as Loading, gets the location of the check. Its previous location
 * is stored here, on the device, so that it can be restored if the user takes the tick back.
 */

type Item = Partial<Pick<JobLine, 'tableID' | 'riid' | 'rcunique' | 'rclocation'>>;

const STORAGE_KEY = 'placesBefore';
/** If there are more locations, the oldest are deleted, because nobody takes back last month's ticks. */
const MAX_LOCATIONS = 2000;

let loadedLocations: Map<string, string> | undefined;

const getLocations = () => {
  loadedLocations ??= new Map<string, string>(JSON.parse(storage.get(STORAGE_KEY) ?? '[]'));
  return loadedLocations;
};

/** The row ID is only used for an item without a key of its own, because it is only valid for this user. */
function createKey({ tableID: rowId, riid: serverKey, rcunique: clientId }: Item, checkKey: string): string {
  const itemKey = clientId || (Number(serverKey) ? serverKey : `new ${currentUserKey()} ${rowId}`);
  return `${itemKey}/${checkKey}`;
}

function storePreviousLocations(
  items: readonly Item[],
  checkKey: string,
  getLocation: (item: Item) => string | undefined,
): void {
  if (!items.length) return;
  for (const item of items) {
    const key = createKey(item, checkKey);
    const location = getLocation(item);
    // Delete the key first, so that the location is added at the end of the map. The oldest locations are at the start.
    getLocations().delete(key);
    if (location !== undefined) getLocations().set(key, location);
  }
  storage.set(STORAGE_KEY, JSON.stringify([...getLocations()].slice(-MAX_LOCATIONS)));
}

/**
 * `checkKey` is the name of the check, such as "Loading". If each diary entry has a check of its own, it is the key of
 * the entry.
 */
export const previousLocations = {
  /** Call this before the items get the location of the check. */
  keep: (items: readonly Item[], checkKey: string): void =>
    storePreviousLocations(items, checkKey, ({ rclocation: currentLocation }) => currentLocation),
  forget: (items: readonly Item[], checkKey: string): void => storePreviousLocations(items, checkKey, () => undefined),
  rename: (items: readonly Item[], checkKey: string, newName: string): void =>
    storePreviousLocations(items, newName, (item) => previousLocations.get(item, checkKey)),
  /** Returns undefined if the location isn't known, for example because a colleague has ticked the item. */
  get: (item: Item, checkKey: string): string | undefined => getLocations().get(createKey(item, checkKey)),
};
