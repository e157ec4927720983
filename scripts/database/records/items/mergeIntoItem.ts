import { database } from '#database/database';
import type { Claimentity, Remcost } from '#database/rows';
import { combineNotes } from '#values/text/notes';
import { file } from '../files/file';
import { claimentity } from '../jobs/claimentity';
import { addAppointmentIds } from './appointmentsOfLine';
import { columnsOfCheck, MAX_CHECKS, numbersOfChecks, splitCheckNames } from './checks/checkColumns';
import { lastCheckWithTick, nameOfLastCheckWithTick } from './checks/checkOff';
import { checkResultsOf, mergeCheckResults } from './checks/mergeChecks';
import { previousLocations } from './checks/previousLocations';
import { problemTypes } from './checks/problemTypes';
import { recordMergedLine } from './mergedLines';
import { remcostTable } from './remcostTable';

/*
 * Two lines may turn out to be the same item, for example a scanned label that was unknown at first, and the item that
 * a colleague has added. This file merges one line into the other, with its notes, check results and photos.
 */

type Line = Remcost & { tableID: number };

export const noteColumns = ['rccondition', 'rccurrentcondition', 'rcitemcomment'] as const;
const isNoteColumn = (column: string): boolean =>
  /^rcmarkcomment/.test(column) || noteColumns.some((noteColumn) => noteColumn === column);

/**
 * Returns the entered values for an item that isn't as the user has seen it: somebody has changed it since, or the line
 * was merged into it. Notes are added to those of the item, and all other values replace the item's.
 */
export const mergeEnteredValues = (item: Remcost, entered: Partial<Remcost>): Partial<Remcost> =>
  Object.fromEntries(
    Object.entries(entered).map(([column, text]) => [
      column,
      isNoteColumn(column) ? combineNotes(item[column as keyof Remcost] as string, text as string) : text,
    ]),
  );

const commentColumns = numbersOfChecks(1, MAX_CHECKS).map((checkNumber) => columnsOfCheck(checkNumber).comment);

/** Returns the item's notes, check results, problems and diary entries after the line was merged into it. */
function mergeNotesAndResults(item: Line, line: Line): Partial<Remcost> {
  const checkNames = splitCheckNames(item.rcmarktypeall || line.rcmarktypeall);
  // A line that was never checked off has no check names. Its comments are already in the order of the job's checks.
  const lineResults = line.rcmarktypeall ? checkResultsOf(line) : undefined;
  const mergedResults = lineResults
    ? mergeCheckResults(checkNames, { local: checkResultsOf(item), remote: lineResults })
    : {};
  const lineInOrderOfItem = { ...line, ...(lineResults && mergeCheckResults(checkNames, { remote: lineResults })) };
  const notes = [...noteColumns, ...commentColumns].map((column) => [
    column,
    combineNotes(item[column], lineInOrderOfItem[column]),
  ]);
  const problems = problemTypes.map(({ column }) => [column, line[column] === 'Y' ? 'Y' : item[column]]);
  const isFoundInLaterCheck = lastCheckWithTick(mergedResults) > lastCheckWithTick(item);
  return {
    ...mergedResults,
    ...Object.fromEntries(notes),
    ...Object.fromEntries(problems),
    ...(isFoundInLaterCheck && { rclocation: line.rclocation }),
    rcdiary: addAppointmentIds(item.rcdiary, line.rcdiary.split(',')),
  };
}

/** Whether an item was checked off at a diary entry: found (Y), missing (M), not delivered (D) or not collected (C). */
const hasResult = ({ clcheckedoff }: Claimentity): boolean => /[YMDC]/.test(clcheckedoff);

/**
 * Copies a line's check results to the item, if the office has a separate check for each diary entry. These results are
 * rows of the table `Claimentity`. A result that the item already has at an entry is kept.
 */
async function copyEntryResults(item: Line, resultsOfLine: readonly Claimentity[]): Promise<void> {
  const resultsOfItem = await claimentity.get({ custid: item.riid });
  for (const { clcredid: entryId, cltype, rpidnumber, ...resultOfLine } of resultsOfLine) {
    const { clcheckedoff, clchecklocation, cldate, clddtime, clcheckby, clcheckname } = resultOfLine;
    const result = { clcheckedoff, clchecklocation, cldate, clddtime, clcheckby, clcheckname };
    const existingRow = resultsOfItem.find(({ clcredid }) => clcredid === entryId);
    const itemKeys = { clcustid: item.riid, clclaimid: item.inid, clcompositeid: item.riid + entryId };
    if (!existingRow) await claimentity.save({ ...result, ...itemKeys, clcredid: entryId, cltype, rpidnumber });
    else if (!hasResult(existingRow)) await claimentity.saveResult([existingRow], result).saved;
  }
}

async function movePhotos(item: Line, { tableID, rpidnumber }: Pick<Line, 'tableID' | 'rpidnumber'>): Promise<void> {
  const photosOfJob = await file.get({ rp: rpidnumber, table: 'Remcost' }, { fields: ['tableID', 'fiitem'] });
  const officeKey = Number(item.riid) ? item.riid : '';
  const photosOfLine = photosOfJob.filter(({ fiitem }) => Number(fiitem) === tableID);
  if (photosOfLine.length)
    await database.save(
      'File',
      photosOfLine.map((photo) => ({ tableID: photo.tableID, fiitem: String(item.tableID), fimref: officeKey })),
    );
}

/** Gives the item what only this device has of a merged line: its photos, and what an open form will save for it. */
export async function moveLocalData(item: Line, line: Pick<Line, 'tableID' | 'rpidnumber'>): Promise<void> {
  recordMergedLine(line.tableID, item.tableID);
  await movePhotos(item, line);
}

/**
 * Merges a line into an item, and deletes the line. `otherChanges` are also stored in the item. Returns false if the
 * lines can't be merged yet: the line has results at diary entries, which need the office's key of the item.
 */
export async function mergeIntoItem(item: Line, line: Line, otherChanges: Partial<Remcost> = {}): Promise<boolean> {
  const entryResults = Number(line.riid) ? (await claimentity.get({ custid: line.riid })).filter(hasResult) : [];
  if (entryResults.length && !Number(item.riid)) return false;
  await moveLocalData(item, line);
  await copyEntryResults(item, entryResults);
  const changedValues = Object.entries({ ...otherChanges, ...mergeNotesAndResults(item, line) }).filter(
    ([column, value]) => (item[column as keyof Remcost] ?? '') !== value,
  );
  const changes = Object.fromEntries(changedValues);
  // Remember where the item was before its first tick, for somebody who takes the tick back.
  if ('rclocation' in changes && !lastCheckWithTick(item))
    previousLocations.keep([item], nameOfLastCheckWithTick({ ...item, ...changes }));
  if (changedValues.length) await remcostTable.save({ ...changes, tableID: item.tableID });
  Object.assign(item, changes);
  await remcostTable.del(line.tableID);
  return true;
}
