export interface PaperFormat {
  /** The name of the paper size, such as "A4" or "letter". An unknown name counts as A4. */
  size: string;
  landscape: boolean;
  /** The margin on each side, in points (1/72 inch). */
  margin: number;
  /** The size of a CSS pixel, in points. */
  scale: number;
}

type Sides = readonly [width: number, height: number];

const americanSizesInInches = new Map<string, Sides>([
  ['LETTER', [8.5, 11]],
  ['LEGAL', [8.5, 14]],
  ['TABLOID', [11, 17]],
  ['EXECUTIVE', [7.25, 10.5]],
  ['FOLIO', [8.5, 13]],
]);

/** The sizes A0, B0 and C0 in millimetres. */
const largestSizes: Record<string, Sides> = { A: [841, 1189], B: [1000, 1414], C: [917, 1297] };

/** A0 folded four times is A4. */
const foldPaper = ([width, height]: Sides, times: number): Sides =>
  times ? foldPaper([Math.floor(height / 2), width], times - 1) : [width, height];

function sizeInInches(name: string): Sides {
  // Sizes above 7 aren't supported, because the margins would leave no space.
  const [, letter = 'A', folds = '4'] = /^([ABC])([0-7])$/.exec(name) ?? [];
  const [width, height] = foldPaper(largestSizes[letter]!, Number(folds));
  return americanSizesInInches.get(name) ?? [width / 25.4, height / 25.4];
}

/** In points. */
export function paperSizeOf({ size, landscape }: Pick<PaperFormat, 'size' | 'landscape'>): Sides {
  const [shortSide, longSide] = sizeInInches(size.trim().toUpperCase());
  return landscape ? [longSide * 72, shortSide * 72] : [shortSide * 72, longSide * 72];
}
