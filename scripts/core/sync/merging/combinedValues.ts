import type { StoredAnswer } from '#database/rows';
import { VALUE_ORIGINS } from '#database/writing/loggedChange';
import type { Statement } from '#device/sql/sql';
import { toDecimal } from '#values/money';
import { trimLineEnds } from '#values/text/lines';
import type { EditsByColumn } from './pendingEdits';

/*
 * When this device merges duplicate rows into one (see `duplicates`), the remaining row gets values from all
 * duplicates. The change log marks these values as combined. A colleague's phone may merge the same rows at the same
 * moment, and may know more or fewer of the duplicates. So a conflict of combined values is resolved in another way
 * than a conflict of values that people have entered: the more complete value counts.
 */

type ValuesByColumn = Readonly<Record<string, string>>;

/** Returns the lines of the longest text, followed by the lines that only the other texts have. */
function combineLines(texts: readonly string[]): string {
  // Texts of the same length are sorted as well, so that every phone gets the same result.
  const longestFirst = texts.toSorted((a, b) => b.length - a.length || (a < b ? -1 : 1));
  return [...new Set(longestFirst.flatMap((text) => trimLineEnds(text).split('\n')))].join('\n');
}

/**
 * Returns the latest of several answers to the same question. If two people have answered in the same second, the text
 * of the answer decides, so that every phone takes the same answer.
 */
function findLatestAnswer(rows: readonly StoredAnswer[]): StoredAnswer | undefined {
  const sortKeyOf = ({ radateiso: date, ratime: time, raanswer: answer }: StoredAnswer) => `${date} ${time} ${answer}`;
  return rows.toSorted((a, b) => (sortKeyOf(a) < sortKeyOf(b) ? -1 : 1)).findLast(({ raanswer: answer }) => answer);
}

/**
 * Merges the answers of several people to the same question of a review. The latest answer counts, but the comments of
 * all people are combined. Returns the values for the remaining row.
 */
export function mergeReviewAnswers(rows: readonly StoredAnswer[]): Partial<StoredAnswer> {
  const answeredRows = rows.filter(({ raanswer: answer, racomments: comment }) => answer || comment);
  const latestAnswer = findLatestAnswer(answeredRows);
  const allComments = combineLines(answeredRows.flatMap(({ racomments: comment }) => comment || []));
  if (!latestAnswer) return allComments ? { racomments: allComments } : {};

  // Besides the date and the time of the answer, `raticked` says whether the user has confirmed a text. In the check of
  // a vehicle, `raassign` is the person who has answered, and `inid` is the vehicle.
  const { radate, radateiso, ratime, raticked, raassign, inid } = latestAnswer;
  const answerDetails = { radate, radateiso, ratime, raticked, raassign, inid };
  // If a question is answered by a text, the text is stored as the answer and as the comment.
  const { raanswer: answer, racomments: comment } = latestAnswer;
  const isTextAnswer = answer === comment;
  const isMessageSent = rows.some(({ ramessagesent }) => ramessagesent === 'Y');
  return {
    raanswer: isTextAnswer ? allComments : answer,
    ...answerDetails,
    ramessagesent: isMessageSent ? 'Y' : '',
    racomments: allComments,
  };
}

/**
 * The quantities of a packing material to which several people add: what they have taken along beside the estimate
 * (`rcextra`), and what they have returned (`rcunits`).
 */
export const summedMaterialColumns = ['rcextra', 'rcunits'] as const;

/**
 * Prepares the change log after duplicate rows were merged into this row. The `columns` whose values were combined from
 * the duplicates are marked as combined. All pending changes of the row are postponed to the next request.
 *
 * The changes are postponed because a request may just be in preparation. This request must not contain the sum of all
 * duplicates while the server still has the duplicates themselves. Otherwise a third phone would receive the sum and
 * the duplicates, add them up, and count the duplicates twice.
 */
export function prepareLogOfCombinedValues(table: string, rowId: number, columns: readonly string[]): Statement[] {
  // The columns of the change log (`Sync`) are `stable` (the table), `sid` (the row ID), `sstatus` ("M": changed),
  // `sdata` (the changed columns) and `skinds` (how columns got their values, as JSON). The conditions are parts of the
  // SQL statements below.
  const rowParameters = [table, String(rowId)];
  const changeOfRowCondition = "stable = ?1 AND sid = ?2 AND sstatus = 'M'";
  const combinedValuesCondition = `${changeOfRowCondition}
    AND EXISTS (SELECT 1 FROM json_each(nullif(skinds, '')) AS kind WHERE kind.value = '${VALUE_ORIGINS.combined}')`;
  const selectNewestChangeId = `(SELECT max(tableID) FROM Sync WHERE ${changeOfRowCondition})`;
  const valueOrigins = JSON.stringify(Object.fromEntries(columns.map((column) => [column, VALUE_ORIGINS.combined])));
  return [
    {
      sql: `UPDATE Sync SET skinds = ?3 WHERE tableID = ${selectNewestChangeId}`,
      values: [...rowParameters, valueOrigins],
    },
    // Join all changes with combined values into the newest one.
    {
      sql: `UPDATE Sync SET sdata = (SELECT group_concat(sdata) FROM Sync WHERE ${combinedValuesCondition})
        WHERE tableID = ${selectNewestChangeId}`,
      values: rowParameters,
    },
    {
      sql: `DELETE FROM Sync WHERE ${combinedValuesCondition} AND tableID != ${selectNewestChangeId}`,
      values: rowParameters,
    },
    // Give the changes new IDs. A request that is in preparation finds its changes by their old IDs, so these changes
    // are left out of the request.
    {
      sql: `UPDATE Sync SET tableID = tableID + 1 + (SELECT max(tableID) FROM Sync)
        - (SELECT min(tableID) FROM Sync WHERE ${changeOfRowCondition}) WHERE ${changeOfRowCondition}`,
      values: rowParameters,
    },
    // Make sure that the next change gets a higher ID than these changes.
    { sql: "UPDATE sqlite_sequence SET seq = max(seq, (SELECT max(tableID) FROM Sync)) WHERE name = 'Sync'" },
  ];
}

/** Returns the larger quantities of a packing material in two versions of its row. */
function selectLargerQuantities(local: ValuesByColumn, remote: ValuesByColumn): ValuesByColumn {
  const largerValueOf = (column: string) => {
    const isRemoteLarger = toDecimal(remote[column]).gt(toDecimal(local[column]));
    return (isRemoteLarger ? remote : local)[column]!;
  };
  return Object.fromEntries(summedMaterialColumns.map((column) => [column, largerValueOf(column)]));
}

/**
 * Resolves conflicts in values that this device has combined from duplicate rows. The server's row may have other
 * values, because a colleague's phone has merged the same duplicates, but has known more or fewer of them.
 *
 * Two answers to a question of a review (table `Rating`) are merged. For the quantities of a packing material, the
 * larger sum counts, because it includes more of the duplicates. Only returns columns whose local value was combined
 * from duplicates.
 */
export function mergeValuesFromDuplicates(
  table: string,
  local: ValuesByColumn,
  remote: ValuesByColumn,
  edits: EditsByColumn,
): ValuesByColumn {
  const mergedValues: Partial<Record<string, unknown>> =
    table === 'Rating'
      ? mergeReviewAnswers([local, remote] as object[] as StoredAnswer[])
      : selectLargerQuantities(local, remote);
  const isFromDuplicates = (column: string) => edits.get(column)?.valueOrigin === VALUE_ORIGINS.combined;
  return Object.fromEntries(
    Object.entries(mergedValues).filter(([column]) => isFromDuplicates(column)),
  ) as ValuesByColumn;
}
