import type { Remcost } from '#database/rows';
import { storage } from '#device/storage';
import { currentUserKey } from '#session/current';

/*
 * An item that is found in a check gets the location of the check. Its previous location isn't stored in the item. This
 * file keeps it on the device, so that the item returns there if the user takes the tick back.
 */

type Item = Partial<Pick<Remcost, 'tableID' | 'riid' | 'rcunique' | 'rclocation'>>;

const STORAGE_KEY = 'placesBefore';
/** When there are more, the oldest are dropped, because nobody takes back last month's ticks. */
const MAX_LOCATIONS = 2000;

let loadedLocations: Map<string, string> | undefined;

/** Returns the stored locations by the keys of `createKey`. They are loaded when they are first needed. */
const getLocations = () => {
  loadedLocations ??= new Map<string, string>(JSON.parse(storage.get(STORAGE_KEY) ?? '[]'));
  return loadedLocations;
};

/**
 * Returns the key for an item in a check. An item created on a device has a client ID (`rcunique`), and an item created
 * in the office has the office's key (`riid`). Without either, the row id identifies the item, but only for this user.
 */
const createKey = ({ tableID, riid, rcunique }: Item, check: string): string =>
  [rcunique || (Number(riid) ? riid : `new ${currentUserKey()} ${tableID}`), check].join('/');

/** Stores a location for each item. An item for which `getLocation` returns undefined is removed. */
function store(items: readonly Item[], check: string, getLocation: (item: Item) => string | undefined): void {
  if (!items.length) return;
  for (const item of items) {
    const key = createKey(item, check);
    const location = getLocation(item);
    // Delete the key first, so that the location is added at the end, after the older ones.
    getLocations().delete(key);
    if (location !== undefined) getLocations().set(key, location);
  }
  storage.set(STORAGE_KEY, JSON.stringify([...getLocations()].slice(-MAX_LOCATIONS)));
}

/** `check` is the name of a check or, if the office has a separate check for each diary entry, the id of the entry. */
export const previousLocations = {
  keep: (items: readonly Item[], check: string): void => store(items, check, ({ rclocation }) => rclocation),
  forget: (items: readonly Item[], check: string): void => store(items, check, () => undefined),
  /** Keeps the locations under the new name of a check. */
  rename: (items: readonly Item[], check: string, newName: string): void =>
    store(items, newName, (item) => previousLocations.get(item, check)),
  /** Returns undefined if the location isn't known, for example because a colleague has done the check. */
  get: (item: Item, check: string): string | undefined => getLocations().get(createKey(item, check)),
};
