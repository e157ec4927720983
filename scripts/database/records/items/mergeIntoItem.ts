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
 * added the item with this label. Then one line is merged into the other and deleted.
 */

type Line = JobLine & { tableID: number };

export const noteColumns = ['rccondition', 'rccurrentcondition', 'rcitemcomment'] as const;
const isNoteColumn = (column: string): boolean =>
  /^rcmarkcomment/.test(column) || noteColumns.some((noteColumn) => noteColumn === column);

/**
 * Call this if the item has changed since its form was opened, or if the form was opened for a duplicate of the item.
 * Entered notes are added to the stored notes, so that nothing is lost. Other entered values replace the stored ones.
 */
export const mergeEnteredValues = (storedItem: JobLine, entered: Partial<JobLine>): Partial<JobLine> =>
  Object.fromEntries(
    Object.entries(entered).map(([column, text]) => [
      column,
      isNoteColumn(column) ? combineNotes(storedItem[column as keyof JobLine] as string, text as string) : text,
    ]),
  );

const commentColumns = numbersOfChecks(1, MAX_CHECKS).map((checkNumber) => columnsOfCheck(checkNumber).comment);

function mergeNotesAndResults(item: Line, duplicate: Line): Partial<JobLine> {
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

const hasResult = ({ clcheckedoff: result }: DiaryCheckResult): boolean => /[YMDC]/.test(result);

/**
 * If each diary entry has a check of its own, the table `Claimentity` has the results. Results that the item already
 * has are kept.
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
 * Moves what is only on this device: the photos, and later also what the user saves in a form that is still open for
 * the duplicate.
 */
export async function moveLocalData(item: Line, duplicate: Pick<Line, 'tableID' | 'rpidnumber'>): Promise<void> {
  recordMergedLine(duplicate.tableID, item.tableID);
  await movePhotos(item, duplicate);
}

/**
 * Also changes the object `item`. Returns false, and merges nothing, if the duplicate has results at diary entries, and
 * the item has no server key yet, which these results need.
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
  // If the user takes this first tick back, the item returns to its previous location.
  const isFirstTick = 'rclocation' in changes && !numberOfLastCheckWithTick(item);
  if (isFirstTick) previousLocations.keep([item], nameOfLastCheckWithTick({ ...item, ...changes }));
  if (changedValues.length) await jobLineTable.save({ ...changes, tableID: item.tableID });
  Object.assign(item, changes);
  await jobLineTable.del(duplicate.tableID);
  return true;
}
