import type { StoredAnswer } from '#database/rows';
import { VALUE_ORIGINS } from '#database/writing/loggedChange';
import type { Statement } from '#device/sql/sql';
import { toDecimal } from '#values/money';
import { trimLineEnds } from '#values/text/lines';
import type { EditsByColumn } from './pendingEdits';

/*
 * When this device merges duplicate rows into one (see `duplicates`), the change log marks the values from the
 * duplicates as combined. A colleague's phone may merge the same rows at the same moment, and may know more or fewer of
 * them. So in a conflict of combined values, the more complete value counts.
 */

type ValuesByColumn = Readonly<Record<string, string>>;

function combineLines(texts: readonly string[]): string {
  // Texts of the same length are sorted as well, so that every phone gets the same result.
  const longestFirst = texts.toSorted((a, b) => b.length - a.length || (a < b ? -1 : 1));
  return [...new Set(longestFirst.flatMap((text) => trimLineEnds(text).split('\n')))].join('\n');
}

/** If two people have answered in the same second, every phone takes the same answer, because its text decides. */
function findLatestAnswer(rows: readonly StoredAnswer[]): StoredAnswer | undefined {
  const sortKeyOf = ({ radateiso: date, ratime: time, raanswer: answer }: StoredAnswer) => `${date} ${time} ${answer}`;
  return rows.toSorted((a, b) => (sortKeyOf(a) < sortKeyOf(b) ? -1 : 1)).findLast(({ raanswer: answer }) => answer);
}

/** The latest answer counts, but the comments of all people are combined. */
export function mergeReviewAnswers(rows: readonly StoredAnswer[]): Partial<StoredAnswer> {
  const answeredRows = rows.filter(({ raanswer: answer, racomments: comment }) => answer || comment);
  const latestAnswer = findLatestAnswer(answeredRows);
  const allComments = combineLines(answeredRows.flatMap(({ racomments: comment }) => comment || []));
  if (!latestAnswer) return allComments ? { racomments: allComments } : {};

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

/** The quantities of a packing material to which several people add: the extra and the returned one. */
export const summedMaterialColumns = ['rcextra', 'rcunits'] as const;

/**
 * Marks the values of these columns as combined, and postpones all pending changes of the row to the next request. Run
 * the statements after the row is saved, because they mark its newest change.
 *
 * A request that is just in preparation must not contain the sum of all duplicates while the server still has the
 * duplicates themselves. Otherwise a third phone would receive both, and count the duplicates twice.
 */
export function prepareLogOfCombinedValues(table: string, rowId: number, columns: readonly string[]): Statement[] {
  // In the change log, `sdata` has the changed columns, and `skinds` how they got their values, as JSON.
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
    // A request that is in preparation finds its changes by their old IDs. So changes with new IDs are left out.
    {
      sql: `UPDATE Sync SET tableID = tableID + 1 + (SELECT max(tableID) FROM Sync)
        - (SELECT min(tableID) FROM Sync WHERE ${changeOfRowCondition}) WHERE ${changeOfRowCondition}`,
      values: rowParameters,
    },
    // The next change must get a higher ID than these.
    { sql: "UPDATE sqlite_sequence SET seq = max(seq, (SELECT max(tableID) FROM Sync)) WHERE name = 'Sync'" },
  ];
}

/** The larger sum includes more of the duplicates. */
function selectLargerQuantities(local: ValuesByColumn, remote: ValuesByColumn): ValuesByColumn {
  const largerValueOf = (column: string) => {
    const isRemoteLarger = toDecimal(remote[column]).gt(toDecimal(local[column]));
    return (isRemoteLarger ? remote : local)[column]!;
  };
  return Object.fromEntries(summedMaterialColumns.map((column) => [column, largerValueOf(column)]));
}

/** Only returns columns whose local value was combined from duplicates. */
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
