import type { Rating } from '#database/rows';
import type { Statement } from '#device/sql/sql';
import { toDecimal } from '#values/money';
import { trimLineEnds } from '#values/text/lines';
import type { EditsByColumn } from './pendingEdits';

/*
 * When this device merges duplicate rows into one (see `duplicates`), the remaining row has values that were gathered
 * from all of them. A colleague's phone may do the same at the same moment, and may have known more or fewer of the
 * duplicates. So gathered values aren't merged like those that a user has entered: the more complete ones stay.
 */

type ValuesByColumn = Readonly<Record<string, string>>;

/** Returns the lines of the longest text, followed by those that only the other texts have. */
function combineLines(texts: readonly string[]): string {
  // Texts of the same length are sorted as well, so that every phone gets the same result.
  const longestFirst = texts.toSorted((a, b) => b.length - a.length || (a < b ? -1 : 1));
  return [...new Set(longestFirst.flatMap((text) => trimLineEnds(text).split('\n')))].join('\n');
}

/**
 * Merges the answers of several people to the same question of a review. The last answer counts, but the comments of
 * all people are kept. Returns the columns that have to be changed.
 */
export function mergeReviewAnswers(rows: readonly Rating[]): Partial<Rating> {
  const answeredRows = rows.filter(({ raanswer, racomments }) => raanswer || racomments);
  // If two people have answered in the same second, the answers themselves are compared, so that every phone takes the
  // same one.
  const sortingTextOf = ({ radateiso, ratime, raanswer }: Rating) => `${radateiso} ${ratime} ${raanswer}`;
  const lastAnswer = answeredRows
    .toSorted((a, b) => (sortingTextOf(a) < sortingTextOf(b) ? -1 : 1))
    .findLast((row) => row.raanswer);
  const racomments = combineLines(answeredRows.flatMap((row) => row.racomments || []));
  if (!lastAnswer) return racomments ? { racomments } : {};
  const { radate, radateiso, ratime, raticked, raassign, inid } = lastAnswer;
  // If a question is answered by a text, `raanswer` and `racomments` both hold that text.
  const raanswer = lastAnswer.raanswer === lastAnswer.racomments ? racomments : lastAnswer.raanswer;
  const ramessagesent = rows.some((row) => row.ramessagesent === 'Y') ? 'Y' : '';
  return { raanswer, radate, radateiso, ratime, raticked, raassign, inid, ramessagesent, racomments };
}

/** The quantities of a material to which several people add: what they take along besides the estimate, and return. */
export const summedMaterialColumns = ['rcextra', 'rcunits'] as const;

/**
 * To be run when duplicate rows were merged into this row. Notes in the change log (`Sync`) which columns were gathered
 * from the duplicates, and postpones the pending changes of the row to the next request.
 *
 * They must not be sent with a request that is already being prepared. It would contain the sum of all duplicates,
 * while the office still has the duplicates themselves. A third phone would then add them once more.
 */
export function prepareGatheredChange(table: string, rowId: number, columns: readonly string[]): Statement[] {
  const parameters = [table, String(rowId)];
  // The table, the row ID, and "M" for a changed row.
  const isChangeOfRow = "stable = ?1 AND sid = ?2 AND sstatus = 'M'";
  const isGathered = `${isChangeOfRow}
    AND EXISTS (SELECT 1 FROM json_each(nullif(skinds, '')) AS kind WHERE kind.value = 'gathered')`;
  const newestChange = `(SELECT max(tableID) FROM Sync WHERE ${isChangeOfRow})`;
  const origins = JSON.stringify(Object.fromEntries(columns.map((column) => [column, 'gathered'])));
  return [
    { sql: `UPDATE Sync SET skinds = ?3 WHERE tableID = ${newestChange}`, values: [...parameters, origins] },
    // Values that were gathered before are sent with the new ones, as a single change.
    {
      sql: `UPDATE Sync SET sdata = (SELECT group_concat(sdata) FROM Sync WHERE ${isGathered})
        WHERE tableID = ${newestChange}`,
      values: parameters,
    },
    { sql: `DELETE FROM Sync WHERE ${isGathered} AND tableID != ${newestChange}`, values: parameters },
    // A request knows its changes by their IDs. With new IDs, the changes of this row don't belong to it any more.
    {
      sql: `UPDATE Sync SET tableID = tableID + 1 + (SELECT max(tableID) FROM Sync)
        - (SELECT min(tableID) FROM Sync WHERE ${isChangeOfRow}) WHERE ${isChangeOfRow}`,
      values: parameters,
    },
    // The next change must get a higher ID than these. Otherwise it would get the same ID as one of them, and would be
    // removed from the log together with it.
    { sql: "UPDATE sqlite_sequence SET seq = max(seq, (SELECT max(tableID) FROM Sync)) WHERE name = 'Sync'" },
  ];
}

/**
 * Merges the values that this device has gathered when it merged duplicate rows. A colleague's phone may have done the
 * same, but may have known more of the duplicates. So the answer to a question of a review (table `Rating`) is merged
 * from both, and for the quantities of a material the larger sum counts.
 */
export function mergeGatheredValues(
  table: string,
  local: ValuesByColumn,
  remote: ValuesByColumn,
  edits: EditsByColumn,
): ValuesByColumn {
  const largerValueOf = (column: string) =>
    (toDecimal(remote[column]).gt(toDecimal(local[column])) ? remote : local)[column]!;
  const mergedValues: Partial<Record<string, unknown>> =
    table === 'Rating'
      ? mergeReviewAnswers([local, remote] as object[] as Rating[])
      : Object.fromEntries(summedMaterialColumns.map((column) => [column, largerValueOf(column)]));
  const gatheredValues = Object.entries(mergedValues).filter(
    ([column]) => edits.get(column)?.valueOrigin === 'gathered',
  );
  return Object.fromEntries(gatheredValues) as ValuesByColumn;
}
