import type { Remcost } from '#database/rows';
import { groupBy } from '#values/lists';
import { ITEM_TYPES } from './itemTypes';
import { isLabelGiven, isSameLabel, labelWithoutJobNumber } from './labels';
import { clearMergedLine } from './mergedLines';
import { mergeIntoItem, moveLocalData } from './mergeIntoItem';
import { COUNTED_ITEM, isOnlyCounted, UNKNOWN_ITEM } from './placeholders';
import { remcostTable } from './remcostTable';
import { VOIDED } from './voided';

/*
 * A placeholder is a line for an item of which the app only knows the label: somebody has scanned an unknown label, or
 * has only counted the items. Once the real item has arrived, this file merges the placeholder into it, with its ticks,
 * notes and photos. It also merges placeholders that two devices have created for the same item.
 */

const placeholderColumns = ['tableID', 'riid', 'inid', 'rpidnumber', 'rcdesc', 'rcno', 'rcbarcode', 'rcto'] as const;

type Line = Remcost & { tableID: number };
/** Only a few columns are read, because a job may have thousands of placeholders. */
type Placeholder = Pick<Line, (typeof placeholderColumns)[number]>;

const labelColumns = ['rcbarcode', 'rcno'] as const;

const isLabelOfSameItem = (label: string, otherLabel: string, jobNumber: string): boolean =>
  isLabelGiven(label) &&
  isSameLabel(labelWithoutJobNumber(label, jobNumber), labelWithoutJobNumber(otherLabel, jobNumber));

/** Returns the barcode of a line without a number, or the number of a line without a barcode. */
const onlyLabelOf = (line: Placeholder): string => {
  const [label = '', ...otherLabels] = labelColumns.map((column) => line[column]).filter(isLabelGiven);
  return otherLabels.length ? '' : label;
};

/** The ways in which two lines may have the same label. The most reliable one comes first. */
const labelComparisons: ((line: Placeholder, other: Placeholder) => boolean)[] = [
  // Both have the same barcode, or both have the same number.
  (line, other) => labelColumns.some((column) => isLabelOfSameItem(line[column], other[column], line.rpidnumber)),
  // The only label of one may be entered as its barcode, and that of the other as its number.
  (line, other) => isLabelOfSameItem(onlyLabelOf(line), onlyLabelOf(other), line.rpidnumber),
];

/** Returns the lines of the same job that have the label of this line. */
function findLinesWithSameLabel<L extends Placeholder>(line: Placeholder, others: readonly L[]): readonly L[] {
  const linesOfJob = others.filter(({ rpidnumber }) => rpidnumber === line.rpidnumber);
  const matches = labelComparisons.map((hasSameLabel) => linesOfJob.filter((other) => hasSameLabel(line, other)));
  return matches.find((found) => found.length) ?? [];
}

const officeKeyOf = ({ riid }: Placeholder): number => Number(riid) || Number.POSITIVE_INFINITY;

/**
 * Sorts by the office's keys, so that all devices keep the same one of several lines. New lines without a key come
 * last.
 */
const compareByOfficeKey = (a: Placeholder, b: Placeholder): number =>
  officeKeyOf(a) === officeKeyOf(b) ? a.tableID - b.tableID : officeKeyOf(a) - officeKeyOf(b);

/** Returns the conditions for the inventory that is really there, without the estimate. */
const createActualItemConditions = (jobs: readonly string[]) =>
  [
    { name: 'rpidnumber', op: 'in', val: [...jobs] },
    { name: 'rcinvent', op: 'eq', val: 'Y' },
    { name: 'rcactuals', op: 'eq', val: 'A' },
  ] as const;

/** Reads the placeholders of these jobs: lines for unknown labels, and items that were only counted. */
export async function readPlaceholders(jobs: readonly string[]): Promise<readonly Placeholder[]> {
  if (!jobs.length) return [];
  const hasPlaceholderName = { name: 'rcdesc', op: 'in', val: [UNKNOWN_ITEM, COUNTED_ITEM] } as const;
  const lines = await remcostTable.get([...createActualItemConditions(jobs), hasPlaceholderName], {
    fields: placeholderColumns,
  });
  return lines.filter((line) => line.rcdesc === UNKNOWN_ITEM || isOnlyCounted(line));
}

const readAllColumns = (lines: readonly Placeholder[]): Promise<readonly Line[]> =>
  remcostTable.get([{ name: 'tableID', op: 'in', val: lines.map(({ tableID }) => tableID) }]);

/** Reads the items that have the label of a placeholder as their barcode or number. */
function readItemsWithLabels(jobs: readonly string[], placeholders: readonly Placeholder[]): Promise<readonly Line[]> {
  const labels = placeholders.flatMap((placeholder) =>
    labelColumns.flatMap((column) => {
      const code = labelWithoutJobNumber(placeholder[column], placeholder.rpidnumber);
      // The label of the item may begin with the job's number, such as "1234-39".
      return isLabelGiven(code) ? [code, `${placeholder.rpidnumber}-${code}`] : [];
    }),
  );
  const upperCaseLabels = labels.map((label) => label.toUpperCase());
  return remcostTable.get([
    ...createActualItemConditions(jobs),
    { name: 'rctype', op: 'in', val: ITEM_TYPES },
    { name: 'rcdesc', op: 'nin', val: [UNKNOWN_ITEM, VOIDED] },
    labelColumns.map((column) => [{ name: `upper(${column})`, op: 'in', val: upperCaseLabels } as const]),
  ]);
}

/** The columns that belong to a single line: its ids, its check results, and when it was moved and synchronised. */
const UNSHARED_COLUMNS = /^(tableID|intSort|groupId|riid|rcid|rcunique|rcsync.*|rcmark.*|rcloc.*)$/;
const hasValue = (text: string): boolean => !!text && Number(text) !== 0;

/** Returns the values that a line has and the item doesn't. A zero doesn't count as a value. */
export const getValuesMissingIn = (line: Remcost, item: Partial<Remcost>): Partial<Remcost> =>
  Object.fromEntries(
    Object.entries(line).filter(
      ([column, text]) =>
        !UNSHARED_COLUMNS.test(column) &&
        hasValue(text as string) &&
        !hasValue(item[column as keyof Remcost] as string),
    ),
  );

/**
 * Merges items that two people have both counted. Counted items are the same if they have the same number and
 * destination. Returns whether any were merged.
 */
async function mergeCountedItems(countedItems: readonly Placeholder[]): Promise<boolean> {
  const labelledItems = countedItems.filter(({ rcno }) => isLabelGiven(rcno));
  const groups = groupBy(labelledItems, ({ rpidnumber, rcno, rcto }) => JSON.stringify([rpidnumber, rcno, rcto]));
  let hasMerged = false;
  for (const duplicates of groups.values()) {
    if (duplicates.length < 2) continue;
    const [item, ...others] = (await readAllColumns(duplicates)).toSorted(compareByOfficeKey);
    for (const line of others)
      if (item && (await mergeIntoItem(item, line, getValuesMissingIn(line, item)))) hasMerged = true;
  }
  return hasMerged;
}

/**
 * Merges the placeholders of these jobs into their items, and duplicate placeholders into one. A placeholder stays as
 * long as several items have its label. Returns whether any lines were merged.
 *
 * After a synchronisation, `placeholdersBefore` are those that existed before it. If a colleague's device has merged
 * one of them, it is gone here, but its photos are still on this device and have to follow.
 */
export async function mergePlaceholders(
  jobs: readonly string[],
  placeholdersBefore: readonly Placeholder[] = [],
): Promise<boolean> {
  const placeholders = await readPlaceholders(jobs);
  for (const { tableID } of placeholders) clearMergedLine(tableID);
  const ids = new Set(placeholders.map(({ tableID }) => tableID));
  const mergedByOthers = placeholdersBefore.filter(({ tableID }) => !ids.has(tableID));
  let hasMerged = await mergeCountedItems(placeholders.filter(isOnlyCounted));
  const unknownItems = placeholders.filter((line) => !isOnlyCounted(line));
  if (!unknownItems.length && !mergedByOthers.length) return hasMerged;
  const items = await readItemsWithLabels(jobs, [...unknownItems, ...mergedByOthers]);
  const remainingLines: Line[] = [];
  for (const line of (await readAllColumns(unknownItems)).toSorted(compareByOfficeKey)) {
    const matchingItems = findLinesWithSameLabel(line, items);
    const [item] = matchingItems.length === 1 ? matchingItems : findLinesWithSameLabel(line, remainingLines);
    if (item && (await mergeIntoItem(item, line))) hasMerged = true;
    else remainingLines.push(line);
  }
  for (const line of mergedByOthers) {
    const matchingItems = findLinesWithSameLabel(line, items).filter(
      ({ rcto }) => !isOnlyCounted(line) || rcto === line.rcto,
    );
    const [item] = matchingItems.length === 1 ? matchingItems : findLinesWithSameLabel(line, remainingLines);
    if (item) await moveLocalData(item, line);
  }
  return hasMerged;
}
