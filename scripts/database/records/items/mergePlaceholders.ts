import type { Remcost } from '#database/rows';
import { groupBy } from '#values/lists';
import { ITEM_TYPES } from './itemTypes';
import { codeOfLabel, isLabelGiven, isSameLabel } from './labels';
import { clearMergedLine } from './mergedLines';
import { mergeIntoItem, moveLocalData } from './mergeIntoItem';
import { COUNTED_ITEM, isOnlyCounted, UNKNOWN_ITEM } from './placeholders';
import { remcostTable } from './remcostTable';
import { VOIDED } from './voided';

/*
 * A line that was made for an unknown label stands for a piece. When that has come, it takes over what was noted on the
 * line: its ticks, notes and photos. Of two lines that two phones have made for one label, one stays; and so it is with
 * pieces that were only counted.
 */

const columns = ['tableID', 'riid', 'inid', 'rpidnumber', 'rcdesc', 'rcno', 'rcbarcode', 'rcto'] as const;

type Line = Remcost & { tableID: number };
/** What is read of lines of which a job may have thousands. */
type StandIn = Pick<Line, (typeof columns)[number]>;

const labels = ['rcbarcode', 'rcno'] as const;

const isSame = (label: string, other: string, job: string): boolean =>
  isLabelGiven(label) && isSameLabel(codeOfLabel(label, job), codeOfLabel(other, job));

/** A piece that was given no barcode, or no number, bears the other on its label. */
const onlyLabel = (line: StandIn): string => {
  const [label = '', ...others] = labels.map((one) => line[one]).filter(isLabelGiven);
  return others.length ? '' : label;
};

/** As a scan would find the piece, the surest way first. */
const waysToBear: ((line: StandIn, other: StandIn) => boolean)[] = [
  (line, other) => labels.some((label) => isSame(line[label], other[label], line.rpidnumber)),
  (line, other) => isSame(onlyLabel(line), onlyLabel(other), line.rpidnumber),
];

function withLabelOf<L extends StandIn>(line: StandIn, others: readonly L[]): readonly L[] {
  const ofJob = others.filter(({ rpidnumber }) => rpidnumber === line.rpidnumber);
  return waysToBear.map((bears) => ofJob.filter((other) => bears(line, other))).find((found) => found.length) ?? [];
}

const numberOf = ({ riid }: StandIn): number => Number(riid) || Number.POSITIVE_INFINITY;

/** Every phone keeps the same one. */
const byNumber = (one: StandIn, other: StandIn): number =>
  numberOf(one) === numberOf(other) ? one.tableID - other.tableID : numberOf(one) - numberOf(other);

const actual = (jobs: readonly string[]) =>
  [
    { name: 'rpidnumber', op: 'in', val: [...jobs] },
    { name: 'rcinvent', op: 'eq', val: 'Y' },
    { name: 'rcactuals', op: 'eq', val: 'A' },
  ] as const;

/** The lines of these jobs that were made for unknown labels, and the pieces that were only counted. */
export async function readPlaceholders(jobs: readonly string[]): Promise<readonly StandIn[]> {
  if (!jobs.length) return [];
  const named = { name: 'rcdesc', op: 'in', val: [UNKNOWN_ITEM, COUNTED_ITEM] } as const;
  const found = await remcostTable.get([...actual(jobs), named], { fields: columns });
  return found.filter((line) => line.rcdesc === UNKNOWN_ITEM || isOnlyCounted(line));
}

const readWhole = (lines: readonly StandIn[]): Promise<readonly Line[]> =>
  remcostTable.get([{ name: 'tableID', op: 'in', val: lines.map(({ tableID }) => tableID) }]);

function readPieces(jobs: readonly string[], standIns: readonly StandIn[]): Promise<readonly Line[]> {
  const codes = standIns.flatMap((line) =>
    labels.flatMap((label) => {
      const code = codeOfLabel(line[label], line.rpidnumber);
      return isLabelGiven(code) ? [code, `${line.rpidnumber}-${code}`] : [];
    }),
  );
  const val = codes.map((code) => code.toUpperCase());
  return remcostTable.get([
    ...actual(jobs),
    { name: 'rctype', op: 'in', val: ITEM_TYPES },
    { name: 'rcdesc', op: 'nin', val: [UNKNOWN_ITEM, VOIDED] },
    labels.map((label) => [{ name: `upper(${label})`, op: 'in', val } as const]),
  ]);
}

const own = /^(tableID|intSort|groupId|riid|rcid|rcunique|rcsync.*|rcmark.*|rcloc.*)$/;
const says = (text: string): boolean => !!text && Number(text) !== 0;

/** What a line says, and the piece doesn't. */
export const getValuesMissingIn = (line: Remcost, piece: Partial<Remcost>): Partial<Remcost> =>
  Object.fromEntries(
    Object.entries(line).filter(
      ([column, text]) => !own.test(column) && says(text as string) && !says(piece[column as keyof Remcost] as string),
    ),
  );

/** Two people may both have counted the pieces of a job: the number on its label and where it goes say which is which. */
async function joinCounted(counted: readonly StandIn[]): Promise<boolean> {
  const labelled = counted.filter(({ rcno }) => isLabelGiven(rcno));
  const alike = groupBy(labelled, ({ rpidnumber, rcno, rcto }) => JSON.stringify([rpidnumber, rcno, rcto]));
  let hasChanged = false;
  for (const doubles of alike.values()) {
    if (doubles.length < 2) continue;
    const [piece, ...others] = (await readWhole(doubles)).toSorted(byNumber);
    for (const line of others)
      if (piece && (await mergeIntoItem(piece, line, getValuesMissingIn(line, piece)))) hasChanged = true;
  }
  return hasChanged;
}

/**
 * Brings the lines that were made for unknown labels together with their pieces, and counted pieces with each other. Of
 * those that were there `before`, a colleague's phone may have done so already, which knows nothing of the photos here.
 * Where several pieces bear the label, the line waits until only one does. Answers whether anything has changed.
 */
export async function mergePlaceholders(jobs: readonly string[], before: readonly StandIn[] = []): Promise<boolean> {
  const there = await readPlaceholders(jobs);
  for (const { tableID } of there) clearMergedLine(tableID);
  const ids = new Set(there.map(({ tableID }) => tableID));
  const gone = before.filter(({ tableID }) => !ids.has(tableID));
  let hasChanged = await joinCounted(there.filter(isOnlyCounted));
  const unknown = there.filter((line) => !isOnlyCounted(line));
  if (!unknown.length && !gone.length) return hasChanged;
  const pieces = await readPieces(jobs, [...unknown, ...gone]);
  const kept: Line[] = [];
  for (const line of (await readWhole(unknown)).toSorted(byNumber)) {
    const known = withLabelOf(line, pieces);
    const [piece] = known.length === 1 ? known : withLabelOf(line, kept);
    if (piece && (await mergeIntoItem(piece, line))) hasChanged = true;
    else kept.push(line);
  }
  for (const line of gone) {
    const known = withLabelOf(line, pieces).filter(({ rcto }) => !isOnlyCounted(line) || rcto === line.rcto);
    const [piece] = known.length === 1 ? known : withLabelOf(line, kept);
    if (piece) await moveLocalData(piece, line);
  }
  return hasChanged;
}
