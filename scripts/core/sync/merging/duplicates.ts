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
import { officeKeyOf } from '../receiving/keys';
import { isSameSession, type SyncRun } from '../run/run';
import { mergeAnswers, prepareGatheredFlags, summedColumns } from './gatheredValues';
import { prepareRowUpdate } from './rowUpdates';
import { chooseHours, isSameShift } from './sameShift';

/*
 * Two phones may both have made what is there once: the questions of a review, the materials of a job, the line of a man
 * on an entry of the diary. Each is known by what it is about, and one of them stays: on every phone the one with the
 * lowest key.
 */

type Double = (Rating | Remcost) & { tableID: number };

interface Kind<R = Double> {
  table: 'Rating' | 'Remcost';
  /** What a row is about, in SQL. */
  about: string;
  /** Which rows count. */
  only: string;
  /** Whether two rows that are about the same are one; they always are, where this is left out. */
  isOne?(one: R, other: R): boolean;
  /** What the one that stays has to say of the others. It is the first. */
  joined(run: SyncRun, rows: readonly R[]): Partial<R> | Promise<Partial<R>>;
  /** Brings to this row id what names one of the rows by its own. */
  follow?(row: R, to: number): Statement;
}

/** What only another of the rows says. */
const gathered = ([kept, ...others]: readonly Remcost[]): Partial<Remcost> =>
  Object.assign({}, ...others.toReversed().map((row) => getValuesMissingIn(row, kept!)));

/**
 * Two people have taken out and brought back what each of their lines says, and the rest follows. What a material is
 * needed for follows from the inventory, and is counted again.
 */
function addedUp([kept, ...others]: readonly Remcost[]): Partial<Remcost> {
  const lines = [...new Map([kept!, ...others].map((line) => [line.rcunique, line])).values()];
  const says = (line: Remcost) => summedColumns.filter((column) => !toDecimal(line[column]).isZero());
  if (!lines.slice(1).some((line) => says(line).length)) return {};
  const sums = summedColumns.map((column) => [column, sum(lines.map((line) => line[column])).toString()]);
  const line: Remcost = { ...kept, ...Object.fromEntries(sums) };
  return reconcileQuantities(line, new Set(says(line)));
}

/** What only one of the lines has said of its count changes the price of the other. */
function materialOf(rows: readonly Remcost[]): Partial<Remcost> {
  const [kept, cells] = [rows[0]!, { ...gathered(rows), ...addedUp(rows) }];
  return Object.keys(cells).length ? { ...cells, ...recalculatePrice(kept, { ...kept, ...cells }) } : {};
}

const none = (column: string): string => `iif(${column} = '0', '', ${column})`;

/** A day's reviews are each user's own. */
const questions: Kind<Rating> = {
  table: 'Rating',
  about: `rpidnumber, ratype, racode, inid, ${none('ddid')}, ${none('riid')}`,
  only: "rpidnumber != '' AND rpidnumber NOT GLOB '[0-9][0-9][0-9][0-9]-[0-9][0-9]-[0-9][0-9]*'",
  joined: (_, rows) => mergeAnswers(rows),
  /** The photos of a question name its row. */
  follow: ({ tableID }, to) => ({
    sql: `UPDATE File SET firef = ? WHERE firef = ? AND (lower(fitable) = 'rating' OR fitype = 'Signature' AND fitable = '')`,
    values: [to, tableID],
  }),
};

/** Those that follow from the inventory. */
const materials: Kind<Remcost> = {
  table: 'Remcost',
  about: 'rpidnumber, inid',
  only: "rcautocreate = 'Y' AND rcunique != '' AND inid != ''",
  joined: (_, rows) => materialOf(rows),
};

/**
 * Whom a phone has booked is there once, also beside the office's own line. The office may have its own reasons for a second one.
 */
const crew: Kind<Remcost> = {
  table: 'Remcost',
  about: 'ddid, inid, rctype, rcdateiso',
  only: "rctype IN ('Labour', 'Vehicle') AND ddid NOT IN ('', '0') AND inid NOT IN ('', '0')",
  isOne: (one, other) => isSameShift(one, other) && !!(one.rcunique || other.rcunique),
  joined: async (run, rows) => ({ ...gathered(rows), ...(await chooseHours(run, rows)) }),
};

const kinds = [questions, materials, crew] as readonly Kind[];

const numberOf = (table: string, row: Double): number =>
  Number(officeKeyOf(table, row as never)) || Number.POSITIVE_INFINITY;

/** Goes without a word when the office has never had it. */
function drop(table: string, { tableID, ...row }: Double): Statement[] {
  const isKnown = officeKeyOf(table, row as never);
  return [
    { sql: 'DELETE FROM Sync WHERE stable = ? AND sid = ?', values: [table, tableID] },
    ...(isKnown ? [prepareLogWrite(prepareDeleteLog(table, syncTables[table]!, tableID))] : []),
    { sql: `DELETE FROM ${table} WHERE tableID = ?`, values: [tableID] },
  ];
}

/** A screen may have the first of the rows open: whatever stays is found under its row id. */
const move = (table: string, from: number, to: number): Statement[] => [
  { sql: `UPDATE ${table} SET tableID = ? WHERE tableID = ?`, values: [to, from] },
  {
    sql: 'UPDATE Sync SET sid = iif(sid = ?1, ?2, ?1) WHERE stable = ?3 AND sid IN (?1, ?2)',
    values: [String(from), String(to), table],
  },
];

/**
 * What else waits of the row goes with what was joined, and not with a message that is being written: whole as it goes, the
 * office would get the sum while the others are still there, and a third person would count them once more.
 */
function goesLater(table: string, id: number): Statement[] {
  const ofRow = "stable = ?1 AND sid = ?2 AND sstatus = 'M'";
  const sql = `UPDATE Sync SET tableID = tableID + 1 + (SELECT max(tableID) FROM Sync)
    - (SELECT min(tableID) FROM Sync WHERE ${ofRow}) WHERE ${ofRow}`;
  return [
    { sql, values: [table, String(id)] },
    // Else what is entered next could get one of these ids again, and be over with the answer to this.
    { sql: "UPDATE sqlite_sequence SET seq = max(seq, (SELECT max(tableID) FROM Sync)) WHERE name = 'Sync'" },
  ];
}

/** The rows that are one, those with the lowest keys first. */
function together({ table, isOne }: Kind, found: readonly Double[]): Double[][] {
  const sorted = found.toSorted(
    (one, other) => numberOf(table, one) - numberOf(table, other) || one.tableID - other.tableID,
  );
  const groups: Double[][] = [];
  for (const row of sorted) {
    const group = groups.find((rows) => !isOne || rows.every((other) => isOne(other, row)));
    if (group) group.push(row);
    else groups.push([row]);
  }
  return groups;
}

/** Answers the row id under which the one that stays is found. */
async function merge(run: SyncRun, { table, joined, follow }: Kind, rows: readonly Double[]): Promise<number> {
  const [kept, ...others] = rows as [Double, ...Double[]];
  if (!others.length) return kept.tableID;
  const first = Math.min(...rows.map(({ tableID }) => tableID));
  const cells = await joined(run, rows);
  const changes = Object.keys(cells).length ? [{ ...cells, tableID: kept.tableID }] : [];
  await database.save(table, changes as SaveRow<typeof table>[], {
    db: run.db,
    extraStatements: [
      ...changes.flatMap(() => prepareGatheredFlags(table, kept.tableID, Object.keys(cells))),
      ...changes.flatMap(() => goesLater(table, kept.tableID)),
      ...changes.flatMap(() => prepareRowUpdate(table, { lastupdated: timestampForMerge() }, kept.tableID)),
      ...(follow ? rows.map((row) => follow(row, first)) : []),
      ...others.flatMap((row) => drop(table, row)),
      ...(first === kept.tableID ? [] : move(table, kept.tableID, first)),
    ],
  });
  // Until the office hears of it, a colleague could go on with the one that is gone.
  run.syncResult.needsAnotherRequest = true;
  return first;
}

/** Brings doubles together, however they came here. Answers the row ids of the questions among them. */
export async function mergeDuplicates(run: SyncRun): Promise<number[]> {
  const answers: number[] = [];
  for (const kind of kinds) {
    const { table, about, only } = kind;
    const query = `WITH about AS (SELECT tableID, json_array(${about}) AS subject FROM ${table} WHERE ${only})
      SELECT about.subject, ${table}.* FROM about JOIN ${table} USING (tableID)
      WHERE subject IN (SELECT subject FROM about GROUP BY subject HAVING count(*) > 1)`;
    const rows = await database.qp<Double & { subject: string }>({ query, db: run.db });
    const alike = [...groupBy(rows, ({ subject }) => subject).values()];
    for (const doubles of alike.flatMap((found) => together(kind, found))) {
      if (!isSameSession(run)) return answers;
      const id = await merge(run, kind, doubles);
      if (table === 'Rating') answers.push(id);
    }
  }
  return answers;
}
