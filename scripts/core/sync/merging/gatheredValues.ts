import type { Rating } from '#database/rows';
import type { Statement } from '#device/sql/sql';
import { toDecimal } from '#values/money';
import { trimLineEnds } from '#values/text/lines';
import type { Edits } from './pendingEdits';

/*
 * What a phone has gathered from several rows may be less than a colleague's has, who knew of more of them. So until it is
 * sent, it is joined with what comes in.
 */

type Cells = Readonly<Record<string, string>>;

/** The lines of the longest text, and those that only others have. */
const allLines = (texts: readonly string[]): string =>
  [
    ...new Set(
      texts
        .toSorted((one, other) => other.length - one.length || (one < other ? -1 : 1))
        .flatMap((text) => trimLineEnds(text).split('\n')),
    ),
  ].join('\n');

/** The last answer counts; nothing that somebody wrote is lost. */
export function mergeAnswers(rows: readonly Rating[]): Partial<Rating> {
  const answered = rows.filter(({ raanswer, racomments }) => raanswer || racomments);
  // Of two that were given in the same second, every phone has to take the same.
  const timeOf = ({ radateiso, ratime, raanswer }: Rating) => `${radateiso} ${ratime} ${raanswer}`;
  const last = answered
    .toSorted((one, other) => (timeOf(one) < timeOf(other) ? -1 : 1))
    .findLast((row) => row.raanswer);
  const racomments = allLines(answered.flatMap((row) => row.racomments || []));
  if (!last) return racomments ? { racomments } : {};
  const { radate, radateiso, ratime, raticked, raassign, inid } = last;
  // An answer that is a text stands in both cells.
  const raanswer = last.raanswer === last.racomments ? racomments : last.raanswer;
  const ramessagesent = rows.some((row) => row.ramessagesent === 'Y') ? 'Y' : '';
  return { raanswer, radate, radateiso, ratime, raticked, raassign, inid, ramessagesent, racomments };
}

/** What several people have taken out and brought back of one material. */
export const summedColumns = ['rcextra', 'rcunits'] as const;

const ofRow = "stable = ?1 AND sid = ?2 AND sstatus = 'M'";
const newest = `(SELECT max(tableID) FROM Sync WHERE ${ofRow})`;

/**
 * Completes the newest change of a row: these cells were joined from several rows. What was joined before goes with it, and
 * not with a message that is being written: the office would get the sum while the last of the rows is still there.
 */
export function prepareGatheredFlags(table: string, id: number, columns: readonly string[]): Statement[] {
  const row = [table, String(id)];
  const kinds = JSON.stringify(Object.fromEntries(columns.map((column) => [column, 'gathered'])));
  const isGathered = `${ofRow} AND EXISTS (SELECT 1 FROM json_each(nullif(skinds, '')) AS kind WHERE kind.value = 'gathered')`;
  return [
    { sql: `UPDATE Sync SET skinds = ?3 WHERE tableID = ${newest}`, values: [...row, kinds] },
    {
      sql: `UPDATE Sync SET sdata = (SELECT group_concat(sdata) FROM Sync WHERE ${isGathered}) WHERE tableID = ${newest}`,
      values: row,
    },
    { sql: `DELETE FROM Sync WHERE ${isGathered} AND tableID != ${newest}`, values: row },
  ];
}

/** The joined cells of a row for which a colleague's phone has joined more. */
export function mergeGatheredValues(table: string, own: Cells, theirs: Cells, edits: Edits): Cells {
  const most = (column: string) => (toDecimal(theirs[column]).gt(toDecimal(own[column])) ? theirs : own)[column]!;
  const both: Partial<Record<string, unknown>> =
    table === 'Rating'
      ? mergeAnswers([own, theirs] as object[] as Rating[])
      : Object.fromEntries(summedColumns.map((column) => [column, most(column)]));
  return Object.fromEntries(
    Object.entries(both).filter(([column]) => edits.get(column)?.origin === 'gathered'),
  ) as Cells;
}
