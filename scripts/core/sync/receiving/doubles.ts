import { database, type SaveRow } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import type { Rating, Remcost } from '#database/rows';
import { logged, removed } from '#database/writing/changeLog';
import type { Statement } from '#device/sql/sql';
import { groupBy } from '#values/lists';
import { isHere, type Run } from '../engine/run';
import { keyOf } from './keys';
import { isSameWork, saidHours } from './sameWork';

/*
 * Two phones may both have made what is there once: the questions of a review, the materials of a job, the line of a man
 * on an entry of the diary. Each is known by what it is about, and one of them stays: on every phone the one with the
 * lowest key.
 */

type Double = (Rating | Remcost) & { tableID: number };

const numberOf = (table: string, row: Double): number => Number(keyOf(table, row as never)) || Number.POSITIVE_INFINITY;

/** Goes without a word when the office has never had it. */
function drop(table: string, { tableID, ...row }: Double): Statement[] {
  const isKnown = keyOf(table, row as never);
  return [
    { sql: 'DELETE FROM Sync WHERE stable = ? AND sid = ?', values: [table, tableID] },
    ...(isKnown ? [logged(removed(table, syncTables[table]!, tableID))] : []),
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

/** The photos of a question name its row. */
const movePhotos = ({ tableID }: Double, to: number): Statement => ({
  sql: `UPDATE File SET firef = ? WHERE firef = ? AND (lower(fitable) = 'rating' OR fitype = 'Signature' AND fitable = '')`,
  values: [to, tableID],
});

/** The last answer counts; nothing that somebody wrote is lost. */
function newestAnswer(rows: readonly Rating[]): Partial<Rating> {
  const answered = rows.filter(({ raanswer, racomments }) => raanswer || racomments);
  // Of two that were given in the same second, every phone has to take the same.
  const timeOf = ({ radateiso, ratime, raanswer }: Rating) => `${radateiso} ${ratime} ${raanswer}`;
  const last = answered
    .toSorted((one, other) => (timeOf(one) < timeOf(other) ? -1 : 1))
    .findLast((row) => row.raanswer);
  const racomments = [...new Set(answered.flatMap((row) => row.racomments || []))].sort().join('\n');
  if (!last) return racomments ? { racomments } : {};
  const { raanswer, radate, radateiso, ratime, raticked, raassign, inid } = last;
  const ramessagesent = rows.some((row) => row.ramessagesent === 'Y') ? 'Y' : '';
  return { raanswer, radate, radateiso, ratime, raticked, raassign, inid, ramessagesent, racomments };
}

/** What only another of the rows says. The figures of materials follow from the inventory, and are the same. */
function gathered(kept: Double, others: readonly Double[]): Partial<Remcost> {
  const { ignore } = syncTables.Remcost!;
  const says = (value: unknown) => value !== '' && value !== '0';
  const columns = Object.keys(kept).filter((column) => !ignore.includes(column) && column !== 'subject');
  return Object.fromEntries(
    columns.flatMap((column) => {
      const cells = [kept, ...others].map((row) => row[column as keyof Double] as string);
      const found = !says(cells[0]) && cells.find(says);
      return found ? [[column, found]] : [];
    }),
  );
}

/** Answers the row id under which the one that stays is found. */
async function merge(run: Run, table: 'Rating' | 'Remcost', found: readonly Double[]): Promise<number> {
  const sorted = found.toSorted(
    (one, other) => numberOf(table, one) - numberOf(table, other) || one.tableID - other.tableID,
  );
  const rows = table === 'Rating' ? sorted : sorted.filter((row) => isSameWork(sorted[0] as Remcost, row as Remcost));
  const [kept, ...others] = rows as [Double, ...Double[]];
  if (!others.length) return kept.tableID;
  const first = Math.min(...rows.map(({ tableID }) => tableID));
  const answer =
    table === 'Rating'
      ? newestAnswer(rows as Rating[])
      : { ...gathered(kept, others), ...(await saidHours(run, rows as Remcost[])) };
  const changes = Object.keys(answer).length ? [{ ...answer, tableID: kept.tableID }] : [];
  await database.save(table, changes as SaveRow<typeof table>[], {
    db: run.db,
    also: [
      ...(table === 'Rating' ? rows.map((row) => movePhotos(row, first)) : []),
      ...others.flatMap((row) => drop(table, row)),
      ...(first === kept.tableID ? [] : move(table, kept.tableID, first)),
    ],
  });
  // Until the office hears of it, a colleague could go on with the one that is gone.
  run.answer.isCut = true;
  return first;
}

const none = (column: string): string => `iif(${column} = '0', '', ${column})`;

/** What a row is about, and which rows count. A day's reviews are each user's own. */
const subjects = [
  [
    'Rating',
    `rpidnumber, ratype, racode, inid, ${none('ddid')}, ${none('riid')}`,
    "rpidnumber != '' AND instr(rpidnumber, '-') = 0",
  ],
  ['Remcost', 'rpidnumber, inid', "rcautocreate = 'Y' AND rcunique != '' AND inid != ''"],
  [
    'Remcost',
    'ddid, inid, rcdateiso',
    "rctype = 'Labour' AND rcunique != '' AND ddid NOT IN ('', '0') AND inid NOT IN ('', '0')",
  ],
] as const;

/** Brings doubles together, however they came here. Answers the row ids of the questions among them. */
export async function mergeDoubles(run: Run): Promise<number[]> {
  const questions: number[] = [];
  for (const [table, columns, condition] of subjects) {
    const query = `WITH about AS (SELECT tableID, json_array(${columns}) AS subject FROM ${table} WHERE ${condition})
      SELECT about.subject, ${table}.* FROM about JOIN ${table} USING (tableID)
      WHERE subject IN (SELECT subject FROM about GROUP BY subject HAVING count(*) > 1)`;
    const rows = await database.qp<Double & { subject: string }>({ query, db: run.db });
    for (const doubles of groupBy(rows, ({ subject }) => subject).values()) {
      if (!isHere(run)) return questions;
      const id = await merge(run, table, doubles);
      if (table === 'Rating') questions.push(id);
    }
  }
  return questions;
}
