import { isVoided, NOT_GOING } from '#records/items/voided';
import { measures } from '#session/formats/measures';
import { completeWeights } from '#values/units';
import { varcheck } from '#values/varcheck';
import type { InventoryLine } from '../state/line';

export type SummableLine = Pick<
  InventoryLine,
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

export interface NamedSum extends Sum {
  name: string;
  /** The full name of a destination. Its colour depends on this name. */
  rcto?: string;
}

export interface InventoryTotals {
  all: Sum;
  /** The destinations and rooms, in the order in which the lines first have them. */
  dests: NamedSum[];
  rooms: NamedSum[];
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
 * Removes the error of binary fractions: 0.1 + 0.2 is 0.30000000000000004. Otherwise the order of the lines could
 * decide how a total is rounded.
 */
const removeBinaryError = (value: number): number => Number(value.toFixed(9));
const removeBinaryErrors = <S extends Sum>(sum: S): S => ({
  ...sum,
  vol: removeBinaryError(sum.vol),
  kgs: removeBinaryError(sum.kgs),
  lbs: removeBinaryError(sum.lbs),
});

/**
 * Returns the same function with a cache. Thousands of lines have only a few different numbers, and most of the time is
 * spent on converting them.
 */
function cacheResults<T>(convert: (text: string) => T): (text: string) => T {
  const results = new Map<string, T>();
  return (text) => results.get(text) ?? (results.set(text, convert(text)).get(text) as T);
}

const parseStoredNumber = cacheResults(parseNumber);
const poundsToKilograms = cacheResults((pounds) => parseNumber(completeWeights('', pounds)[0]));
const kilogramsToPounds = cacheResults((kilograms) => parseNumber(completeWeights(kilograms, '')[1]));
/**
 * Returns a function that converts stored volumes to the user's unit. Each unit has its own one, with its own cache.
 */
const getVolumeConverter = cacheResults(() =>
  cacheResults((storedVolume) => parseNumber(measures.calcVolume(storedVolume, true))),
);

/**
 * Returns the function that reads quantity, volume and weight of a line. Volumes are converted to the user's unit and
 * rounded line by line, so that the total is the sum of the volumes that the user sees.
 */
function createLineReader() {
  // The volume 1 has another text in each unit, so the text identifies the unit.
  const toUserVolume = getVolumeConverter(measures.calcVolume(1));
  return (line: SummableLine): Sum => ({
    qty: Math.trunc(parseStoredNumber(line.rcest)),
    vol: toUserVolume(line.rccubetot),
    kgs: parseStoredNumber(line.rckgstotal) || poundsToKilograms(line.rclbstotal),
    lbs: parseStoredNumber(line.rclbstotal) || kilogramsToPounds(line.rckgstotal),
  });
}

function getOrCreateSum(sums: Map<string, NamedSum>, name: string): NamedSum {
  return sums.get(name) ?? (sums.set(name, { ...createEmptySum(), name }).get(name) as NamedSum);
}

export const largestFirst = (sums: readonly NamedSum[]): NamedSum[] => sums.toSorted((a, b) => b.qty - a.qty);

/**
 * Adds up quantities, volumes and weights of an inventory: in total, for each destination and for each room. Voided
 * lines are not counted at all. Items that stay where they are have the destination "Not Going", and count only there.
 */
export function calculateInventoryTotals(lines: Iterable<SummableLine>): InventoryTotals {
  const all = createEmptySum();
  const dests = new Map<string, NamedSum>();
  const rooms = new Map<string, NamedSum>();
  const readLine = createLineReader();
  for (const line of lines) {
    if (isVoided(line)) continue;
    const lineSum = readLine(line);
    const destSum = getOrCreateSum(dests, shortenDestination(line.rcto));
    const roomSum = getOrCreateSum(rooms, line.rcroom);
    addTo(destSum, lineSum);
    destSum.rcto = line.rcto;
    if (line.rcto === NOT_GOING) continue;
    addTo(roomSum, lineSum);
    addTo(all, lineSum);
  }
  return {
    all: removeBinaryErrors(all),
    dests: [...dests.values()].map(removeBinaryErrors),
    rooms: [...rooms.values()].map(removeBinaryErrors),
  };
}
