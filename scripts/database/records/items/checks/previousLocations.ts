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

/** Returns the stored locations of items. They are loaded on first use. `createKey` creates the keys. */
const getLocations = () => {
  loadedLocations ??= new Map<string, string>(JSON.parse(storage.get(STORAGE_KEY) ?? '[]'));
  return loadedLocations;
};

/**
 * Returns the key under which the location of an item before an inventory check is stored. The item is identified by
 * its client ID, which items from a device have, or by the server's key. Without either, the key contains the row ID,
 * which is only valid for this user.
 */
function createKey({ tableID: rowId, riid: serverKey, rcunique: clientId }: Item, checkKey: string): string {
  const itemKey = clientId || (Number(serverKey) ? serverKey : `new ${currentUserKey()} ${rowId}`);
  return `${itemKey}/${checkKey}`;
}

/**
 * Stores the locations that these items had before an inventory check, such as Loading. If `getLocation` returns
 * undefined, the stored location of the item is deleted.
 */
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
 * The locations that items had before they were found in an inventory check. If the user takes the tick back, the item
 * returns there. `checkKey` is the name of the check, such as "Loading". If the company has a separate check for each
 * diary entry, it is the key of the entry.
 */
export const previousLocations = {
  /** Stores the current locations of items, before they get the location of the check. */
  keep: (items: readonly Item[], checkKey: string): void =>
    storePreviousLocations(items, checkKey, ({ rclocation: currentLocation }) => currentLocation),
  /** Deletes the stored locations of items. */
  forget: (items: readonly Item[], checkKey: string): void => storePreviousLocations(items, checkKey, () => undefined),
  /** Stores the locations under the new name of a check. */
  rename: (items: readonly Item[], checkKey: string, newName: string): void =>
    storePreviousLocations(items, newName, (item) => previousLocations.get(item, checkKey)),
  /** Returns undefined if the location isn't known, for example because a colleague has ticked the item. */
  get: (item: Item, checkKey: string): string | undefined => getLocations().get(createKey(item, checkKey)),
};
