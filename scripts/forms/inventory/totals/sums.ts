import { isVoided, NOT_GOING } from '#records/items/voided';
import { measures } from '#session/formats/measures';
import { completeWeights } from '#values/units';
import { varcheck } from '#values/varcheck';
import type { InventoryItem } from '../state/line';

export type SummableItem = Pick<
  InventoryItem,
  'rcdesc' | 'rcroom' | 'rcto' | 'rcest' | 'rccubetot' | 'rckgstotal' | 'rclbstotal'
>;

export interface Sum {
  /** The number of items. */
  qty: number;
  /** The volume, in the user's unit. */
  vol: number;
  kgs: number;
  lbs: number;
}

/** The sum over the items of a destination or of a room. */
export interface GroupSum extends Sum {
  name: string;
  /** The full name of a destination. Its colour depends on this name. */
  rcto?: string;
}

export interface InventoryTotals {
  all: Sum;
  /** The destinations and rooms, in the order in which they first occur in the items. */
  dests: GroupSum[];
  rooms: GroupSum[];
}

const parseNumber = varcheck.getValidParseFloatValue;
export const createEmptySum = (): Sum => ({ qty: 0, vol: 0, kgs: 0, lbs: 0 });

/** Shortens the name of a destination, so that "Sea Freight" and "Sea" are added up as one. */
export const shortenDestination = (name: string): string => name.replace(' Freight', '');

function addTo(sum: Sum, { qty, vol, kgs, lbs }: Sum): void {
  sum.qty += qty;
  sum.vol += vol;
  sum.kgs += kgs;
  sum.lbs += lbs;
}

/**
 * Removes the error of binary fractions: 0.1 + 0.2 is 0.30000000000000004. Otherwise a total could be rounded up or
 * down depending on the order of the items.
 */
const roundSum = (value: number): number => Number(value.toFixed(9));
const roundSums = <S extends Sum>(sum: S): S => ({
  ...sum,
  vol: roundSum(sum.vol),
  kgs: roundSum(sum.kgs),
  lbs: roundSum(sum.lbs),
});

/**
 * Returns the same function with a cache for its results. Converting numbers takes most of the time of the calculation,
 * and thousands of items have only a few different numbers.
 */
function cacheResults<T>(convert: (text: string) => T): (text: string) => T {
  const results = new Map<string, T>();
  return (text) => results.get(text) ?? (results.set(text, convert(text)).get(text) as T);
}

const parseStoredNumber = cacheResults(parseNumber);
const poundsToKilograms = cacheResults((pounds) => parseNumber(completeWeights('', pounds)[0]));
const kilogramsToPounds = cacheResults((kilograms) => parseNumber(completeWeights(kilograms, '')[1]));
/**
 * Returns the function that converts stored volumes to the user's unit. There is one function for each unit, with its
 * own cache.
 */
const getVolumeConverter = cacheResults(() =>
  cacheResults((storedVolume) => parseNumber(measures.calcVolume(storedVolume, true))),
);

/**
 * Returns the function that reads the quantity, volume and weight of an inventory item. The volume of each item is
 * converted to the user's unit and rounded, so that the total is the sum of the volumes that the user sees.
 */
function createItemReader() {
  const unitKey = measures.calcVolume(1); // the converted volume of 1 differs for each unit, so it identifies the unit
  const toUserVolume = getVolumeConverter(unitKey);
  return ({ rcest: quantity, rccubetot: volume, rckgstotal: kilograms, rclbstotal: pounds }: SummableItem): Sum => ({
    qty: Math.trunc(parseStoredNumber(quantity)),
    vol: toUserVolume(volume),
    kgs: parseStoredNumber(kilograms) || poundsToKilograms(pounds),
    lbs: parseStoredNumber(pounds) || kilogramsToPounds(kilograms),
  });
}

function getOrCreateSum(sums: Map<string, GroupSum>, name: string): GroupSum {
  return sums.get(name) ?? (sums.set(name, { ...createEmptySum(), name }).get(name) as GroupSum);
}

export const largestFirst = (sums: readonly GroupSum[]): GroupSum[] => sums.toSorted((a, b) => b.qty - a.qty);

/**
 * Adds up the quantities, volumes and weights of an inventory: in total, for each destination and for each room. Voided
 * items don't count. Items that aren't moved have the destination "Not Going", and count only for this destination.
 */
export function calculateInventoryTotals(items: Iterable<SummableItem>): InventoryTotals {
  const all = createEmptySum();
  const dests = new Map<string, GroupSum>();
  const rooms = new Map<string, GroupSum>();
  const readItem = createItemReader();
  for (const item of items) {
    if (isVoided(item)) continue;
    const { rcto: destination, rcroom: room } = item;
    const itemSum = readItem(item);
    const destSum = getOrCreateSum(dests, shortenDestination(destination));
    const roomSum = getOrCreateSum(rooms, room);
    addTo(destSum, itemSum);
    destSum.rcto = destination;
    if (destination === NOT_GOING) continue;
    addTo(roomSum, itemSum);
    addTo(all, itemSum);
  }
  return {
    all: roundSums(all),
    dests: [...dests.values()].map(roundSums),
    rooms: [...rooms.values()].map(roundSums),
  };
}
