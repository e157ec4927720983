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
 * Two phones may create the same row without knowing of each other: the answer to a question, a packing material, or
 * the hours of a person. When both rows have been synchronised, each phone merges them into one. Every phone keeps the
 * row with the lowest server key, so that all keep the same one.
 */

type StoredRow = (StoredAnswer | JobLine) & { tableID: number };

interface DuplicateRule<R = StoredRow> {
  table: 'Rating' | 'Remcost';
  /** SQL. Only rows with the same values in all of these columns may be duplicates. */
  matchingColumns: string;
  /** SQL. The rule only applies to these rows. */
  condition: string;
  /** Without this function, all rows with the same values in `matchingColumns` are duplicates. */
  isDuplicate?(row: R, otherRow: R): boolean;
  /** Returns the values that the first row gets from its duplicates. Only the first row remains. */
  combineValues(run: SyncRun, rows: readonly R[]): Partial<R> | Promise<Partial<R>>;
  /** Links the photos and signatures of the row to the remaining one. */
  prepareFileRelinking?(row: R, remainingId: number): Statement;
}

/** If several duplicates have a value in the same column, that of the first one counts. */
function findMissingValues([remainingRow, ...duplicates]: readonly JobLine[]): Partial<JobLine> {
  const missingValues = duplicates.map((row) => getValuesMissingIn(row, remainingRow!));
  return Object.assign({}, ...missingValues.toReversed());
}

/**
 * If Ann has taken 2 extra rolls of tape along and Ben 3, the job has 5 extra rolls. The estimated quantity isn't added
 * up, because the app calculates it from the inventory.
 */
function sumMaterialQuantities([remainingLine, ...duplicates]: readonly JobLine[]): Partial<JobLine> {
  // Lines with the same client ID are a single line that was stored twice, so its quantities only count once.
  const lines = [...new Map([remainingLine!, ...duplicates].map((line) => [line.rcunique, line])).values()];
  const findEnteredColumns = (line: JobLine) =>
    summedMaterialColumns.filter((column) => !toDecimal(line[column]).isZero());
  const hasQuantitiesToAdd = lines.slice(1).some((line) => findEnteredColumns(line).length);
  if (!hasQuantitiesToAdd) return {};
  const sums = summedMaterialColumns.map((column) => [column, sum(lines.map((line) => line[column])).toString()]);
  const lineWithSums: JobLine = { ...remainingLine, ...Object.fromEntries(sums) };
  return reconcileQuantities(lineWithSums, new Set(findEnteredColumns(lineWithSums)));
}

function combineMaterialValues(lines: readonly JobLine[]): Partial<JobLine> {
  const remainingLine = lines[0]!;
  const combinedValues = { ...findMissingValues(lines), ...sumMaterialQuantities(lines) };
  if (!Object.keys(combinedValues).length) return combinedValues;
  return { ...combinedValues, ...recalculatePrice(remainingLine, { ...remainingLine, ...combinedValues }) };
}

const emptyIfZero = (column: string): string => `iif(${column} = '0', '', ${column})`;

const reviewAnswerRule: DuplicateRule<StoredAnswer> = {
  table: 'Rating',
  // The job, the type of the review, the question, and what the review is about: a vehicle, an appointment or an item.
  matchingColumns: `rpidnumber, ratype, racode, inid, ${emptyIfZero('ddid')}, ${emptyIfZero('riid')}`,
  // Daily reviews aren't merged, because each user has their own. They have a date in place of the job.
  condition: "rpidnumber != '' AND rpidnumber NOT GLOB '[0-9][0-9][0-9][0-9]-[0-9][0-9]-[0-9][0-9]*'",
  combineValues: (_run, rows) => mergeReviewAnswers(rows),
  prepareFileRelinking: ({ tableID: answerId }, remainingId) => ({
    sql: `UPDATE File SET firef = ?
      WHERE firef = ? AND (lower(fitable) = 'rating' OR fitype = 'Signature' AND fitable = '')`,
    values: [remainingId, answerId],
  }),
};

const calculatedMaterialRule: DuplicateRule<JobLine> = {
  table: 'Remcost',
  matchingColumns: 'rpidnumber, inid', // the job and the material
  condition: "rcautocreate = 'Y' AND rcunique != '' AND inid != ''",
  combineValues: (_run, rows) => combineMaterialValues(rows),
};

const workingHoursRule: DuplicateRule<JobLine> = {
  table: 'Remcost',
  // The appointment, the person or vehicle, which of the two it is, and the day.
  matchingColumns: 'ddid, inid, rctype, rcdateiso',
  condition: "rctype IN ('Labour', 'Vehicle') AND ddid NOT IN ('', '0') AND inid NOT IN ('', '0')",
  isDuplicate(row, otherRow) {
    // If both rows come from the office, they are intended. Only rows from a phone have a client ID.
    const isFromPhone = !!(row.rcunique || otherRow.rcunique);
    return isFromPhone && isSameShift(row, otherRow);
  },
  combineValues: async (run, rowsOfShift) => ({
    ...findMissingValues(rowsOfShift),
    ...(await selectShiftHours(run, rowsOfShift)),
  }),
};

const duplicateRules = [reviewAnswerRule, calculatedMaterialRule, workingHoursRule] as readonly DuplicateRule[];

/** New rows without a key come last. */
const numericServerKeyOf = (table: string, row: StoredRow): number =>
  Number(serverKeyOf(table, row as never)) || Number.POSITIVE_INFINITY;

function prepareDuplicateDeletion(table: string, { tableID: rowId, ...row }: StoredRow): Statement[] {
  const serverKey = serverKeyOf(table, row as never);
  return [
    { sql: 'DELETE FROM Sync WHERE stable = ? AND sid = ?', values: [table, rowId] },
    ...(serverKey ? [prepareLogWrite(prepareDeleteLog(table, syncTables[table]!, rowId))] : []),
    { sql: `DELETE FROM ${table} WHERE tableID = ?`, values: [rowId] },
  ];
}

/** In the change log, both IDs are exchanged, because the duplicate with the new ID may have a pending deletion. */
const prepareNewRowId = (table: string, rowId: number, newId: number): Statement[] => [
  { sql: `UPDATE ${table} SET tableID = ? WHERE tableID = ?`, values: [newId, rowId] },
  {
    sql: 'UPDATE Sync SET sid = iif(sid = ?1, ?2, ?1) WHERE stable = ?3 AND sid IN (?1, ?2)',
    values: [String(rowId), String(newId), table],
  },
];

/**
 * If a person has one row for the morning and two for the same afternoon, these are two groups. The first row of each
 * group has the lowest server key, and remains.
 */
function groupDuplicates({ table, isDuplicate }: DuplicateRule, rows: readonly StoredRow[]): StoredRow[][] {
  const sortedRows = rows.toSorted(
    (a, b) => numericServerKeyOf(table, a) - numericServerKeyOf(table, b) || a.tableID - b.tableID,
  );
  const groups: StoredRow[][] = [];
  for (const row of sortedRows) {
    const group = groups.find((members) => !isDuplicate || members.every((member) => isDuplicate(member, row)));
    if (group) group.push(row);
    else groups.push([row]);
  }
  return groups;
}

function prepareUploadOfCombinedValues(table: string, remainingId: number, combinedColumns: readonly string[]) {
  if (!combinedColumns.length) return [];
  return [
    ...prepareLogOfCombinedValues(table, remainingId, combinedColumns),
    ...prepareUnloggedUpdate(table, { lastupdated: timestampForMerge() }, remainingId),
  ];
}

/** Returns the row ID of the remaining row: the lowest one, because the user may have the row with this ID open. */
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
      ...(prepareFileRelinking ? rows.map((row) => prepareFileRelinking(row, lowestId)) : []),
      ...duplicates.flatMap((row) => prepareDuplicateDeletion(table, row)),
      ...(currentId === lowestId ? [] : prepareNewRowId(table, currentId, lowestId)),
    ],
  });
  // Upload the deletions soon, because a colleague may continue to work in one of the deleted rows.
  run.syncResult.needsAnotherRequest = true;
  return lowestId;
}

async function readDuplicateGroups({ db }: SyncRun, rule: DuplicateRule): Promise<StoredRow[][]> {
  const { table, matchingColumns, condition } = rule;
  // Finds rows that have the same values in the matching columns (`subject`, as JSON) as another row.
  const query = `WITH about AS (SELECT tableID, json_array(${matchingColumns}) AS subject FROM ${table} WHERE ${condition})
      SELECT about.subject, ${table}.* FROM about JOIN ${table} USING (tableID)
      WHERE subject IN (SELECT subject FROM about GROUP BY subject HAVING count(*) > 1)`;
  const rows = await database.qp<StoredRow & { subject: string }>({ query, db });
  const rowsByMatchingValues = groupBy(rows, (row) => row.subject);
  return [...rowsByMatchingValues.values()].flatMap((rowsWithSameValues) => groupDuplicates(rule, rowsWithSameValues));
}

/** Returns the row IDs of the merged review answers, because other questions may depend on them. */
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
