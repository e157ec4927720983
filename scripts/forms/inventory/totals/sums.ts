import { isVoided, NOT_GOING } from '#records/items/voided';
import { measures } from '#session/formats/measures';
import { completeWeights } from '#values/units';
import { varcheck } from '#values/varcheck';
import type { Line } from '../state/line';

export type SummableLine = Pick<
  Line,
  'rcdesc' | 'rcroom' | 'rcto' | 'rcest' | 'rccubetot' | 'rckgstotal' | 'rclbstotal'
>;

export interface Sum {
  qty: number;
  vol: number;
  kgs: number;
  lbs: number;
}

export interface NamedSum extends Sum {
  name: string;
  /** The destination as the lines name it: its colour goes by that. */
  rcto?: string;
}

export interface Summary {
  all: Sum;
  /** In the order in which the lines first name them. */
  dests: NamedSum[];
  rooms: NamedSum[];
}

const number = varcheck.getValidParseFloatValue;
export const createEmptySum = (): Sum => ({ qty: 0, vol: 0, kgs: 0, lbs: 0 });

/** "Sea Freight" and "Sea" count as one. */
export const shortenDestination = (name: string): string => name.replace(' Freight', '');

function addTo(sum: Sum, { qty, vol, kgs, lbs }: Sum): void {
  sum.qty += qty;
  sum.vol += vol;
  sum.kgs += kgs;
  sum.lbs += lbs;
}

/** Without the dust of binary fractions, by which the order of the lines could tip a rounding. */
const clean = (value: number): number => Number(value.toFixed(9));
const cleaned = <S extends Sum>(sum: S): S => ({
  ...sum,
  vol: clean(sum.vol),
  kgs: clean(sum.kgs),
  lbs: clean(sum.lbs),
});

/** Thousands of lines have few different figures, and reading or converting one is what takes the time. */
function remembered<T>(convert: (text: string) => T): (text: string) => T {
  const known = new Map<string, T>();
  return (text) => known.get(text) ?? (known.set(text, convert(text)).get(text) as T);
}

const plain = remembered(number);
const inKilograms = remembered((pounds) => number(completeWeights('', pounds)[0]));
const inPounds = remembered((kilograms) => number(completeWeights(kilograms, '')[1]));
/** By the user's unit. */
const volumes = remembered(() => remembered((stored) => number(measures.calcVolume(stored, true))));

/** Each line counts as it is shown, in the user's unit: whoever adds up what he reads comes to the same. */
function figures() {
  const volume = volumes(measures.calcVolume(1));
  return (line: SummableLine): Sum => ({
    qty: Math.trunc(plain(line.rcest)),
    vol: volume(line.rccubetot),
    kgs: plain(line.rckgstotal) || inKilograms(line.rclbstotal),
    lbs: plain(line.rclbstotal) || inPounds(line.rckgstotal),
  });
}

function entryOf(entries: Map<string, NamedSum>, name: string): NamedSum {
  return entries.get(name) ?? (entries.set(name, { ...createEmptySum(), name }).get(name) as NamedSum);
}

export const largestFirst = (entries: readonly NamedSum[]): NamedSum[] => entries.toSorted((a, b) => b.qty - a.qty);

/** Voided lines count nowhere, what is not going only under its destination. */
export function summarize(lines: Iterable<SummableLine>): Summary {
  const [all, dests, rooms] = [createEmptySum(), new Map<string, NamedSum>(), new Map<string, NamedSum>()];
  const figuresOf = figures();
  for (const line of lines) {
    if (isVoided(line)) continue;
    const [own, dest, room] = [
      figuresOf(line),
      entryOf(dests, shortenDestination(line.rcto)),
      entryOf(rooms, line.rcroom),
    ];
    addTo(dest, own);
    dest.rcto = line.rcto;
    if (line.rcto === NOT_GOING) continue;
    addTo(room, own);
    addTo(all, own);
  }
  return { all: cleaned(all), dests: [...dests.values()].map(cleaned), rooms: [...rooms.values()].map(cleaned) };
}
