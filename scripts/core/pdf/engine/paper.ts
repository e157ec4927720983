export interface PaperFormat {
  /** "A4", "Letter" and the like, in any case. What is not known here counts as A4. */
  size: string;
  landscape: boolean;
  /** On every side, in points. */
  margin: number;
  /** The points of one CSS pixel. */
  scale: number;
}

type Sides = readonly [width: number, height: number];

const inches = new Map<string, Sides>([
  ['LETTER', [8.5, 11]],
  ['LEGAL', [8.5, 14]],
  ['TABLOID', [11, 17]],
  ['EXECUTIVE', [7.25, 10.5]],
  ['FOLIO', [8.5, 13]],
]);

/** The largest sheet of each series, in millimetres. */
const series: Record<string, Sides> = { A: [841, 1189], B: [1000, 1414], C: [917, 1297] };

const folded = ([width, height]: Sides, times: number): Sides =>
  times ? folded([Math.floor(height / 2), width], times - 1) : [width, height];

function inInches(name: string): Sides {
  // Beyond size 7 the margins would leave no room.
  const [, letter = 'A', folds = '4'] = /^([ABC])([0-7])$/.exec(name) ?? [];
  const [width, height] = folded(series[letter]!, Number(folds));
  return inches.get(name) ?? [width / 25.4, height / 25.4];
}

/** In points. */
export function paperSizeOf({ size, landscape }: Pick<PaperFormat, 'size' | 'landscape'>): Sides {
  const [short, long] = inInches(size.trim().toUpperCase());
  return landscape ? [long * 72, short * 72] : [short * 72, long * 72];
}
