import { database } from '#database/database';
import type { DiaryCheckResult, JobLine } from '#database/rows';
import { combineNotes } from '#values/text/notes';
import { file } from '../files/file';
import { claimentity } from '../jobs/claimentity';
import { addDiaryEntryIds } from './appointmentsOfLine';
import { columnsOfCheck, MAX_CHECKS, numbersOfChecks, splitCheckNames } from './checks/checkColumns';
import { nameOfLastCheckWithTick, numberOfLastCheckWithTick } from './checks/checkOff';
import { checkResultsOf, mergeCheckResults } from './checks/mergeChecks';
import { previousLocations } from './checks/previousLocations';
import { problemTypes } from './checks/problemTypes';
import { recordMergedLine } from './mergedLines';
import { jobLineTable } from './remcostTable';

/*
 * Two lines may turn out to be the same item. For example, somebody has scanned an unknown label, and a colleague has
 * added the item with this label. This file merges the line into the item, with its notes, check results and photos.
 */

type Line = JobLine & { tableID: number };

/** The columns of an item with its conditions at the origin and at the destination, and with a comment. */
export const noteColumns = ['rccondition', 'rccurrentcondition', 'rcitemcomment'] as const;
/** Whether a column contains notes of the crew on an item. */
const isNoteColumn = (column: string): boolean =>
  /^rcmarkcomment/.test(column) || noteColumns.some((noteColumn) => noteColumn === column);

/**
 * Returns the changes for an item from what the user has entered in a form. Used if a colleague has changed the item
 * since the form was opened, or if the form was opened for a duplicate of the item. Entered notes are added to the
 * stored notes, so that nothing is lost. All other entered values replace the stored ones.
 */
export const mergeEnteredValues = (storedItem: JobLine, entered: Partial<JobLine>): Partial<JobLine> =>
  Object.fromEntries(
    Object.entries(entered).map(([column, text]) => [
      column,
      isNoteColumn(column) ? combineNotes(storedItem[column as keyof JobLine] as string, text as string) : text,
    ]),
  );

/** The columns with the comments on an item in the inventory checks of its job, such as Loading. */
const commentColumns = numbersOfChecks(1, MAX_CHECKS).map((checkNumber) => columnsOfCheck(checkNumber).comment);

/**
 * Returns the changes of an item after a duplicate was merged into it: the notes of both, their results in the
 * inventory checks, reported problems such as "missing", and diary entries.
 */
function mergeNotesAndResults(item: Line, duplicate: Line): Partial<JobLine> {
  // The names of the job's checks, such as "Loading,Delivery".
  const checkNames = splitCheckNames(item.rcmarktypeall || duplicate.rcmarktypeall);
  // A duplicate that was never checked off has no check names. Its comments already have the order of the job's checks.
  const duplicateResults = duplicate.rcmarktypeall ? checkResultsOf(duplicate) : undefined;
  const mergedResults = duplicateResults
    ? mergeCheckResults(checkNames, { local: checkResultsOf(item), remote: duplicateResults })
    : {};
  const duplicateWithReorderedChecks = {
    ...duplicate,
    ...(duplicateResults && mergeCheckResults(checkNames, { remote: duplicateResults })),
  };
  const notes = [...noteColumns, ...commentColumns].map((column) => [
    column,
    combineNotes(item[column], duplicateWithReorderedChecks[column]),
  ]);
  const problems = problemTypes.map(({ column }) => [column, duplicate[column] === 'Y' ? 'Y' : item[column]]);
  const isFoundInLaterCheck = numberOfLastCheckWithTick(mergedResults) > numberOfLastCheckWithTick(item);
  return {
    ...mergedResults,
    ...Object.fromEntries(notes),
    ...Object.fromEntries(problems),
    ...(isFoundInLaterCheck && { rclocation: duplicate.rclocation }),
    rcdiary: addDiaryEntryIds(item.rcdiary, duplicate.rcdiary.split(',')),
  };
}

/** Whether an item was checked off at a diary entry: found (Y), missing (M), not delivered (D) or not collected (C). */
const hasResult = ({ clcheckedoff: result }: DiaryCheckResult): boolean => /[YMDC]/.test(result);

/**
 * Copies the results of a duplicate to the item into which it is merged. This is for companies with a separate
 * inventory check for each diary entry. They have a result for each item and entry, such as "found at the uplift", in
 * the table `Claimentity`. Results that the item already has are kept.
 */
async function copyEntryResults(item: Line, resultsOfDuplicate: readonly DiaryCheckResult[]): Promise<void> {
  const { riid: itemKey, inid: itemCode } = item;
  const resultsOfItem = await claimentity.get({ custid: itemKey });
  for (const resultOfDuplicate of resultsOfDuplicate) {
    const { clcredid: entryId, cltype, rpidnumber } = resultOfDuplicate;
    const { clcheckedoff, clchecklocation, cldate, clddtime, clcheckby, clcheckname } = resultOfDuplicate;
    const copiedResult = { clcheckedoff, clchecklocation, cldate, clddtime, clcheckby, clcheckname };
    const existingResult = resultsOfItem.find(({ clcredid }) => clcredid === entryId);
    if (!existingResult) {
      const newKeys = { clcustid: itemKey, clclaimid: itemCode, clcompositeid: itemKey + entryId, clcredid: entryId };
      await claimentity.save({ ...copiedResult, ...newKeys, cltype, rpidnumber });
    } else if (!hasResult(existingResult)) {
      await claimentity.saveResult([existingResult], copiedResult).saved;
    }
  }
}

/** Moves the photos of a duplicate to the item into which it is merged. */
async function movePhotos(item: Line, duplicate: Pick<Line, 'tableID' | 'rpidnumber'>): Promise<void> {
  const photosOfJob = await file.get({ rp: duplicate.rpidnumber, table: 'Remcost' }, { fields: ['tableID', 'fiitem'] });
  const photosOfDuplicate = photosOfJob.filter(({ fiitem: ownerId }) => Number(ownerId) === duplicate.tableID);
  const serverKey = Number(item.riid) ? item.riid : '';
  if (photosOfDuplicate.length)
    await database.save(
      'File',
      photosOfDuplicate.map((photo) => ({ tableID: photo.tableID, fiitem: String(item.tableID), fimref: serverKey })),
    );
}

/**
 * Moves the data of a merged duplicate that is only on this device to the item: its photos, and later also what the
 * user saves in a form that is still open for the duplicate.
 */
export async function moveLocalData(item: Line, duplicate: Pick<Line, 'tableID' | 'rpidnumber'>): Promise<void> {
  recordMergedLine(duplicate.tableID, item.tableID);
  await movePhotos(item, duplicate);
}

/**
 * Merges a duplicate into an item, and deletes the duplicate. The item gets its notes, check results and photos, and
 * also `otherChanges`.
 *
 * Returns false if the duplicate can't be merged yet. This happens if it has results at diary entries, and the item has
 * no server key yet, which these results need.
 */
export async function mergeIntoItem(
  item: Line,
  duplicate: Line,
  otherChanges: Partial<JobLine> = {},
): Promise<boolean> {
  const { riid: serverKeyOfDuplicate } = duplicate;
  const entryResults = Number(serverKeyOfDuplicate)
    ? (await claimentity.get({ custid: serverKeyOfDuplicate })).filter(hasResult)
    : [];
  if (entryResults.length && !Number(item.riid)) return false;
  await moveLocalData(item, duplicate);
  await copyEntryResults(item, entryResults);
  const changedValues = Object.entries({ ...otherChanges, ...mergeNotesAndResults(item, duplicate) }).filter(
    ([column, value]) => (item[column as keyof JobLine] ?? '') !== value,
  );
  const changes = Object.fromEntries(changedValues);
  // The item was found for the first time. Remember its previous location, in case the user takes the tick back.
  const isFirstTick = 'rclocation' in changes && !numberOfLastCheckWithTick(item);
  if (isFirstTick) previousLocations.keep([item], nameOfLastCheckWithTick({ ...item, ...changes }));
  if (changedValues.length) await jobLineTable.save({ ...changes, tableID: item.tableID });
  Object.assign(item, changes);
  await jobLineTable.del(duplicate.tableID);
  return true;
}
