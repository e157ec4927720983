import { database, type SaveRow } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import type { Rating, Remcost } from '#database/rows';
import { prepareDeleteLog, prepareLogWrite } from '#database/writing/changeLog';
import { timestampForMerge } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';
import { recalculatePrice, reconcileQuantities } from '#records/items/materials/quantities';
import { getValuesMissingIn } from '#records/items/mergePlaceholders';
import { groupBy } from '#values/lists';
import { sum, toDecimal } from '#values/money';
import { serverKeyOf } from '../receiving/keys';
import { isSameSession, type SyncRun } from '../run/run';
import { mergeReviewAnswers, prepareGatheredChange, summedMaterialColumns } from './gatheredValues';
import { prepareRowUpdate } from './rowUpdates';
import { isSameShift, selectShiftHours } from './sameShift';

/*
 * Some rows exist only once, but two phones may each create them without knowing of the other: the answer to a question
 * of a review, a material of a job, and the hours of a person at a diary entry. After a reply was stored, such
 * duplicates are merged into one row. Every phone keeps the one with the lowest key of the office, so that all keep the
 * same.
 */

type StoredRow = (Rating | Remcost) & { tableID: number };

/** Says how duplicates are recognised and merged. */
interface DuplicateRule<R = StoredRow> {
  table: 'Rating' | 'Remcost';
  /** The columns that say what a row is about, as SQL. Rows with the same values may be duplicates. */
  subject: string;
  /** The rows to which the rule applies, as an SQL condition. */
  condition: string;
  /** Whether two rows with the same subject are really duplicates. If it is missing, they always are. */
  isDuplicate?(row: R, otherRow: R): boolean;
  /** Returns the values that the first of the rows gets from the others. */
  gatherValues(run: SyncRun, rows: readonly R[]): Partial<R> | Promise<Partial<R>>;
  /** Changes what refers to one of the rows, so that it refers to the row ID of the remaining row. */
  prepareNewReferences?(row: R, remainingId: number): Statement;
}

/** Returns the values that only the other rows have. If several of them have one, the first counts. */
function gatherMissingValues([remainingRow, ...others]: readonly Remcost[]): Partial<Remcost> {
  const valuesOfOthers = others.map((row) => getValuesMissingIn(row, remainingRow!));
  return Object.assign({}, ...valuesOfOthers.toReversed());
}

/**
 * Adds up what several people have taken along of a material and returned. For example, if one has taken 2 extra rolls
 * of tape and another one 3, the job has 5. The estimate isn't added up, because it is calculated from the items.
 */
function sumMaterialQuantities([remainingLine, ...others]: readonly Remcost[]): Partial<Remcost> {
  // Rows with the same client ID are the same line, whose quantities count only once.
  const lines = [...new Map([remainingLine!, ...others].map((line) => [line.rcunique, line])).values()];
  const findEnteredColumns = (line: Remcost) =>
    summedMaterialColumns.filter((column) => !toDecimal(line[column]).isZero());
  if (!lines.slice(1).some((line) => findEnteredColumns(line).length)) return {};
  const sums = summedMaterialColumns.map((column) => [column, sum(lines.map((line) => line[column])).toString()]);
  const lineWithSums: Remcost = { ...remainingLine, ...Object.fromEntries(sums) };
  return reconcileQuantities(lineWithSums, new Set(findEnteredColumns(lineWithSums)));
}

/**
 * Returns what the first of several lines for the same material gets from the others. Its price follows its quantity.
 */
function gatherMaterialValues(lines: readonly Remcost[]): Partial<Remcost> {
  const remainingLine = lines[0]!;
  const values = { ...gatherMissingValues(lines), ...sumMaterialQuantities(lines) };
  if (!Object.keys(values).length) return values;
  return { ...values, ...recalculatePrice(remainingLine, { ...remainingLine, ...values }) };
}

const emptyIfZero = (column: string): string => `iif(${column} = '0', '', ${column})`;

/** The answers to the questions of a job's reviews. Reviews of a day aren't merged, because each user has their own. */
const reviewAnswers: DuplicateRule<Rating> = {
  table: 'Rating',
  subject: `rpidnumber, ratype, racode, inid, ${emptyIfZero('ddid')}, ${emptyIfZero('riid')}`,
  // A review of a day has the day in place of the job's number.
  condition: "rpidnumber != '' AND rpidnumber NOT GLOB '[0-9][0-9][0-9][0-9]-[0-9][0-9]-[0-9][0-9]*'",
  gatherValues: (_run, rows) => mergeReviewAnswers(rows),
  // Photos and signatures refer to the row of their question.
  prepareNewReferences: ({ tableID }, remainingId) => ({
    sql: `UPDATE File SET firef = ?
      WHERE firef = ? AND (lower(fitable) = 'rating' OR fitype = 'Signature' AND fitable = '')`,
    values: [remainingId, tableID],
  }),
};

/** The materials that the app has calculated from the items of a job. */
const calculatedMaterials: DuplicateRule<Remcost> = {
  table: 'Remcost',
  subject: 'rpidnumber, inid',
  condition: "rcautocreate = 'Y' AND rcunique != '' AND inid != ''",
  gatherValues: (_run, rows) => gatherMaterialValues(rows),
};

/**
 * The lines with the hours of people and vehicles at a diary entry. At least one of two lines must come from a device,
 * which has then given it a client ID (`rcunique`). If both come from the office, it has two on purpose.
 */
const crewLines: DuplicateRule<Remcost> = {
  table: 'Remcost',
  subject: 'ddid, inid, rctype, rcdateiso',
  condition: "rctype IN ('Labour', 'Vehicle') AND ddid NOT IN ('', '0') AND inid NOT IN ('', '0')",
  isDuplicate: (line, otherLine) => isSameShift(line, otherLine) && !!(line.rcunique || otherLine.rcunique),
  gatherValues: async (run, lines) => ({ ...gatherMissingValues(lines), ...(await selectShiftHours(run, lines)) }),
};

const duplicateRules = [reviewAnswers, calculatedMaterials, crewLines] as readonly DuplicateRule[];

/** Returns the office's key of a row as a number. New rows without a key come last. */
const officeNumberOf = (table: string, row: StoredRow): number =>
  Number(serverKeyOf(table, row as never)) || Number.POSITIVE_INFINITY;

/** Deletes a duplicate. If the office has it, too, the deletion is added to the change log. */
function prepareDeletion(table: string, { tableID, ...row }: StoredRow): Statement[] {
  const isKnownToOffice = serverKeyOf(table, row as never);
  return [
    { sql: 'DELETE FROM Sync WHERE stable = ? AND sid = ?', values: [table, tableID] },
    ...(isKnownToOffice ? [prepareLogWrite(prepareDeleteLog(table, syncTables[table]!, tableID))] : []),
    { sql: `DELETE FROM ${table} WHERE tableID = ?`, values: [tableID] },
  ];
}

/** Gives a row another row ID, together with its pending changes. */
const prepareNewRowId = (table: string, rowId: number, newId: number): Statement[] => [
  { sql: `UPDATE ${table} SET tableID = ? WHERE tableID = ?`, values: [newId, rowId] },
  {
    sql: 'UPDATE Sync SET sid = iif(sid = ?1, ?2, ?1) WHERE stable = ?3 AND sid IN (?1, ?2)',
    values: [String(rowId), String(newId), table],
  },
];

/**
 * Divides rows that are about the same thing into groups of duplicates. For example, a person may have three lines at a
 * diary entry: one for the morning, and two for the same afternoon. In each group, the row with the lowest key of the
 * office comes first, because it will remain.
 */
function groupDuplicates({ table, isDuplicate }: DuplicateRule, rows: readonly StoredRow[]): StoredRow[][] {
  const sortedRows = rows.toSorted(
    (a, b) => officeNumberOf(table, a) - officeNumberOf(table, b) || a.tableID - b.tableID,
  );
  const groups: StoredRow[][] = [];
  for (const row of sortedRows) {
    const group = groups.find((members) => !isDuplicate || members.every((member) => isDuplicate(member, row)));
    if (group) group.push(row);
    else groups.push([row]);
  }
  return groups;
}

/**
 * Merges a group of duplicates into its first row, and deletes the others. Returns the row ID of the remaining row.
 * This is always the lowest one of the group, because a page may have that row open.
 */
async function mergeGroup(run: SyncRun, rule: DuplicateRule, rows: readonly StoredRow[]): Promise<number> {
  const { table, prepareNewReferences } = rule;
  const [remainingRow, ...others] = rows as [StoredRow, ...StoredRow[]];
  if (!others.length) return remainingRow.tableID;
  const remainingId = Math.min(...rows.map(({ tableID }) => tableID));
  const gatheredValues = await rule.gatherValues(run, rows);
  const gatheredColumns = Object.keys(gatheredValues);
  const changes = gatheredColumns.length ? [{ ...gatheredValues, tableID: remainingRow.tableID }] : [];
  const changeStatements = [
    ...prepareGatheredChange(table, remainingRow.tableID, gatheredColumns),
    ...prepareRowUpdate(table, { lastupdated: timestampForMerge() }, remainingRow.tableID),
  ];
  await database.save(table, changes as SaveRow<typeof table>[], {
    db: run.db,
    extraStatements: [
      ...(changes.length ? changeStatements : []),
      ...(prepareNewReferences ? rows.map((row) => prepareNewReferences(row, remainingId)) : []),
      ...others.flatMap((row) => prepareDeletion(table, row)),
      ...(remainingId === remainingRow.tableID ? [] : prepareNewRowId(table, remainingRow.tableID, remainingId)),
    ],
  });
  // The office has to know soon, because a colleague may continue to work in one of the deleted rows.
  run.syncResult.needsAnotherRequest = true;
  return remainingId;
}

/**
 * Merges all duplicates on this device, whether they have just been received or were here before. Returns the row IDs
 * of the review answers among them.
 */
export async function mergeDuplicates(run: SyncRun): Promise<number[]> {
  const answerIds: number[] = [];
  for (const rule of duplicateRules) {
    const { table, subject, condition } = rule;
    const query = `WITH about AS (SELECT tableID, json_array(${subject}) AS subject FROM ${table} WHERE ${condition})
      SELECT about.subject, ${table}.* FROM about JOIN ${table} USING (tableID)
      WHERE subject IN (SELECT subject FROM about GROUP BY subject HAVING count(*) > 1)`;
    const rows = await database.qp<StoredRow & { subject: string }>({ query, db: run.db });
    const rowsBySubject = groupBy(rows, (row) => row.subject).values();
    for (const duplicates of [...rowsBySubject].flatMap((sameSubject) => groupDuplicates(rule, sameSubject))) {
      if (!isSameSession(run)) return answerIds;
      const remainingId = await mergeGroup(run, rule, duplicates);
      if (table === 'Rating') answerIds.push(remainingId);
    }
  }
  return answerIds;
}
