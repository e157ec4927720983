import { database, type SaveRow } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import type { JobLine, StoredAnswer } from '#database/rows';
import { prepareDeleteLog, prepareLogWrite } from '#database/writing/changeLog';
import { timestampForMerge } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';
import { recalculatePrice, reconcileQuantities } from '#records/items/materials/quantities';
import { getValuesMissingIn } from '#records/items/mergePlaceholders';
import { groupBy } from '#values/lists';
import { sum, toDecimal } from '#values/money';
import { serverKeyOf } from '../receiving/keys';
import { isUserStillSignedIn, type SyncRun } from '../run/run';
import { mergeReviewAnswers, prepareLogOfCombinedValues, summedMaterialColumns } from './combinedValues';
import { prepareUnloggedUpdate } from './rowUpdates';
import { isSameShift, selectShiftHours } from './sameShift';

/*
 * Two phones may create the same row without knowing of each other: the answer to a question of a review, a packing
 * material of a job, or the hours of a person at an appointment. When these rows have been synchronised, each phone has
 * duplicates, and merges them into one row. Every phone keeps the row with the lowest server key, so that all phones
 * keep the same row.
 */

type StoredRow = (StoredAnswer | JobLine) & { tableID: number };

/** Describes how the duplicates of one kind are recognised and merged. */
interface DuplicateRule<R = StoredRow> {
  table: 'Rating' | 'Remcost';
  /**
   * The columns by which duplicates are recognised, as SQL. Only rows with the same values in all of them may be
   * duplicates.
   */
  matchingColumns: string;
  /** The SQL condition for the rows to which the rule applies. */
  condition: string;
  /**
   * Whether two rows with the same values in `matchingColumns` are duplicates. Without this function, such rows are
   * always duplicates.
   */
  isDuplicate?(row: R, otherRow: R): boolean;
  /** Returns the values that the first row gets from its duplicates. Only the first row remains. */
  combineValues(run: SyncRun, rows: readonly R[]): Partial<R> | Promise<Partial<R>>;
  /** Prepares the statement that links the photos and signatures of one of the rows to the remaining row. */
  prepareFileRelinking?(row: R, remainingId: number): Statement;
}

/**
 * Returns the values that are missing in the first row, but that one of its duplicates has. If several duplicates have
 * a value in the same column, the value of the first duplicate counts.
 */
function findMissingValues([remainingRow, ...duplicates]: readonly JobLine[]): Partial<JobLine> {
  const missingValues = duplicates.map((row) => getValuesMissingIn(row, remainingRow!));
  return Object.assign({}, ...missingValues.toReversed());
}

/**
 * Adds up the quantities of a packing material that several people have taken along and returned. For example, if Ann
 * has taken 2 extra rolls of tape and Ben 3, the job has 5 extra rolls. The estimated quantity isn't added up, because
 * the app calculates it from the inventory.
 *
 * Returns the sums for `remainingLine`. The duplicates, which are the lines of the other people, are deleted
 * afterwards.
 */
function sumMaterialQuantities([remainingLine, ...duplicates]: readonly JobLine[]): Partial<JobLine> {
  // Two lines with the same client ID (`rcunique`) come from the same person: a single line was stored twice. So its
  // quantities only count once.
  const lines = [...new Map([remainingLine!, ...duplicates].map((line) => [line.rcunique, line])).values()];
  const findEnteredColumns = (line: JobLine) =>
    summedMaterialColumns.filter((column) => !toDecimal(line[column]).isZero());
  const hasQuantitiesToAdd = lines.slice(1).some((line) => findEnteredColumns(line).length);
  if (!hasQuantitiesToAdd) return {};
  const sums = summedMaterialColumns.map((column) => [column, sum(lines.map((line) => line[column])).toString()]);
  const lineWithSums: JobLine = { ...remainingLine, ...Object.fromEntries(sums) };
  // The other quantities, such as how much was taken out of the store, are adjusted to the sums.
  return reconcileQuantities(lineWithSums, new Set(findEnteredColumns(lineWithSums)));
}

/** Returns the values that a packing material gets from its duplicates, and its price for the summed quantities. */
function combineMaterialValues(lines: readonly JobLine[]): Partial<JobLine> {
  const remainingLine = lines[0]!;
  const combinedValues = { ...findMissingValues(lines), ...sumMaterialQuantities(lines) };
  if (!Object.keys(combinedValues).length) return combinedValues;
  return { ...combinedValues, ...recalculatePrice(remainingLine, { ...remainingLine, ...combinedValues }) };
}

const emptyIfZero = (column: string): string => `iif(${column} = '0', '', ${column})`;

/**
 * How duplicate answers to the same question are merged, if the review belongs to a job. Daily reviews aren't merged,
 * because each user has their own.
 */
const reviewAnswerRule: DuplicateRule<StoredAnswer> = {
  table: 'Rating',
  // `rpidnumber` is the job, `ratype` the type of the review, and `racode` the question. The review is about a vehicle
  // (`inid`), an appointment (`ddid`) or an item (`riid`).
  matchingColumns: `rpidnumber, ratype, racode, inid, ${emptyIfZero('ddid')}, ${emptyIfZero('riid')}`,
  // A daily review has no job. Its `rpidnumber` is the date, such as "2026-03-01".
  condition: "rpidnumber != '' AND rpidnumber NOT GLOB '[0-9][0-9][0-9][0-9]-[0-9][0-9]-[0-9][0-9]*'",
  combineValues: (_run, rows) => mergeReviewAnswers(rows),
  // `firef` is the row ID of the answer to which a photo or signature belongs.
  prepareFileRelinking: ({ tableID: answerId }, remainingId) => ({
    sql: `UPDATE File SET firef = ?
      WHERE firef = ? AND (lower(fitable) = 'rating' OR fitype = 'Signature' AND fitable = '')`,
    values: [remainingId, answerId],
  }),
};

/** How duplicate packing materials are merged, if the app has calculated them from the inventory of a job. */
const calculatedMaterialRule: DuplicateRule<JobLine> = {
  table: 'Remcost',
  matchingColumns: 'rpidnumber, inid', // the job and the material
  condition: "rcautocreate = 'Y' AND rcunique != '' AND inid != ''",
  combineValues: (_run, rows) => combineMaterialValues(rows),
};

/**
 * How duplicate working hours are merged: two rows of the table `Remcost` for the same shift of a person or vehicle at
 * one appointment. At least one of them must have been created on a phone, and therefore have a client ID (`rcunique`).
 * If both rows come from the office, they are intended.
 */
const workingHoursRule: DuplicateRule<JobLine> = {
  table: 'Remcost',
  // `ddid` is the appointment, `inid` the number of the person or vehicle, `rctype` says which of them it is, and
  // `rcdateiso` is the day.
  matchingColumns: 'ddid, inid, rctype, rcdateiso',
  condition: "rctype IN ('Labour', 'Vehicle') AND ddid NOT IN ('', '0') AND inid NOT IN ('', '0')",
  isDuplicate(row, otherRow) {
    const isFromPhone = !!(row.rcunique || otherRow.rcunique);
    return isFromPhone && isSameShift(row, otherRow);
  },
  combineValues: async (run, rowsOfShift) => ({
    ...findMissingValues(rowsOfShift),
    ...(await selectShiftHours(run, rowsOfShift)),
  }),
};

const duplicateRules = [reviewAnswerRule, calculatedMaterialRule, workingHoursRule] as readonly DuplicateRule[];

/** Returns the server key of a row as a number, by which rows are sorted. New rows without a key come last. */
const numericServerKeyOf = (table: string, row: StoredRow): number =>
  Number(serverKeyOf(table, row as never)) || Number.POSITIVE_INFINITY;

/**
 * Prepares the deletion of a duplicate with its pending changes. If the server has the row, it is deleted there, too.
 */
function prepareDuplicateDeletion(table: string, { tableID: rowId, ...row }: StoredRow): Statement[] {
  const isOnServer = serverKeyOf(table, row as never);
  return [
    { sql: 'DELETE FROM Sync WHERE stable = ? AND sid = ?', values: [table, rowId] },
    ...(isOnServer ? [prepareLogWrite(prepareDeleteLog(table, syncTables[table]!, rowId))] : []),
    { sql: `DELETE FROM ${table} WHERE tableID = ?`, values: [rowId] },
  ];
}

/** Gives a row another row ID, and moves its pending changes (table `Sync`) to the new ID. */
const prepareNewRowId = (table: string, rowId: number, newId: number): Statement[] => [
  { sql: `UPDATE ${table} SET tableID = ? WHERE tableID = ?`, values: [newId, rowId] },
  {
    sql: 'UPDATE Sync SET sid = iif(sid = ?1, ?2, ?1) WHERE stable = ?3 AND sid IN (?1, ?2)',
    values: [String(rowId), String(newId), table],
  },
];

/**
 * Divides rows that have the same values in the matching columns into groups of duplicates. For example, a person may
 * have three rows with working hours at one appointment: one row for the morning, and two rows for the same afternoon.
 * These are two groups. The first row of each group has the lowest server key, and remains after the merge.
 */
function groupDuplicates({ table, isDuplicate }: DuplicateRule, rows: readonly StoredRow[]): StoredRow[][] {
  const sortedRows = rows.toSorted(
    (a, b) => numericServerKeyOf(table, a) - numericServerKeyOf(table, b) || a.tableID - b.tableID,
  );
  const groups: StoredRow[][] = [];
  for (const row of sortedRows) {
    // Without `isDuplicate`, all of these rows are duplicates.
    const group = groups.find((members) => !isDuplicate || members.every((member) => isDuplicate(member, row)));
    if (group) group.push(row);
    else groups.push([row]);
  }
  return groups;
}

/**
 * Prepares the statements that upload the remaining row with the values from its duplicates. If the duplicates had no
 * other values, there is nothing to upload.
 */
function prepareUploadOfCombinedValues(table: string, remainingId: number, combinedColumns: readonly string[]) {
  if (!combinedColumns.length) return [];
  return [
    ...prepareLogOfCombinedValues(table, remainingId, combinedColumns),
    ...prepareUnloggedUpdate(table, { lastupdated: timestampForMerge() }, remainingId),
  ];
}

/**
 * Merges a group of duplicate rows into the first one, and deletes the others. Returns the row ID of the remaining row.
 *
 * The remaining row gets the lowest row ID of the group, because the user may have the row with this ID open. The rows
 * are sorted by their server keys, so the first row may have had a higher row ID before.
 */
async function mergeDuplicateRows(run: SyncRun, rule: DuplicateRule, rows: readonly StoredRow[]): Promise<number> {
  const { table, prepareFileRelinking } = rule;
  const [{ tableID: currentId }, ...duplicates] = rows as [StoredRow, ...StoredRow[]];
  if (!duplicates.length) return currentId;
  const lowestId = Math.min(...rows.map(({ tableID }) => tableID));
  const combinedValues = await rule.combineValues(run, rows);
  const combinedColumns = Object.keys(combinedValues);
  const changedRows = combinedColumns.length ? [{ ...combinedValues, tableID: currentId }] : [];
  await database.save(table, changedRows as SaveRow<typeof table>[], {
    db: run.db,
    extraStatements: [
      ...prepareUploadOfCombinedValues(table, currentId, combinedColumns),
      // Photos and signatures of all these rows now belong to the remaining row.
      ...(prepareFileRelinking ? rows.map((row) => prepareFileRelinking(row, lowestId)) : []),
      ...duplicates.flatMap((row) => prepareDuplicateDeletion(table, row)),
      ...(currentId === lowestId ? [] : prepareNewRowId(table, currentId, lowestId)),
    ],
  });
  // Upload the deletions soon, because a colleague may continue to work in one of the deleted rows.
  run.syncResult.needsAnotherRequest = true;
  return lowestId;
}

/** Reads all rows to which a rule applies and that may have duplicates, in groups of duplicates. */
async function readDuplicateGroups({ db }: SyncRun, rule: DuplicateRule): Promise<StoredRow[][]> {
  const { table, matchingColumns, condition } = rule;
  // Returns all rows that have the same values in the matching columns as another row. `about` lists the rows that may
  // be duplicates, each with these values as JSON (`subject`).
  const query = `WITH about AS (SELECT tableID, json_array(${matchingColumns}) AS subject FROM ${table} WHERE ${condition})
      SELECT about.subject, ${table}.* FROM about JOIN ${table} USING (tableID)
      WHERE subject IN (SELECT subject FROM about GROUP BY subject HAVING count(*) > 1)`;
  const rows = await database.qp<StoredRow & { subject: string }>({ query, db });
  const rowsByMatchingValues = groupBy(rows, (row) => row.subject);
  return [...rowsByMatchingValues.values()].flatMap((rowsWithSameValues) => groupDuplicates(rule, rowsWithSameValues));
}

/**
 * Finds rows on this device that two people have both created, such as two answers to the same question, and merges
 * each group of them into one row. Returns the row IDs of the merged review answers, because other questions may depend
 * on them.
 */
export async function mergeDuplicates(run: SyncRun): Promise<number[]> {
  const mergedAnswerIds: number[] = [];
  for (const rule of duplicateRules) {
    for (const duplicates of await readDuplicateGroups(run, rule)) {
      if (!isUserStillSignedIn(run)) return mergedAnswerIds;
      const remainingId = await mergeDuplicateRows(run, rule, duplicates);
      if (rule.table === 'Rating') mergedAnswerIds.push(remainingId);
    }
  }
  return mergedAnswerIds;
}
