import { database } from '#database/database';
import type { Claimentity, Remcost } from '#database/rows';
import { combineNotes } from '#values/text/notes';
import { file } from '../files/file';
import { claimentity } from '../jobs/claimentity';
import { columnsOfCheck, MAX_CHECKS, numbersOfChecks, splitCheckNames } from './checks/checkColumns';
import { lastCheckWithTick, nameOfLastCheckWithTick } from './checks/checkOff';
import { checkResultsOf, mergeCheckResults } from './checks/mergeChecks';
import { previousLocations } from './checks/previousLocations';
import { problemTypes } from './checks/problemTypes';
import { addEntryIds } from './entriesOfLine';
import { recordMergedLine } from './mergedLines';
import { remcostTable } from './remcostTable';

/* Two lines may turn out to be one piece: one of them takes over what was noted on the other, its ticks and photos. */

type Line = Remcost & { tableID: number };

export const noteColumns = ['rccondition', 'rccurrentcondition', 'rcitemcomment'] as const;
const isNote = (column: string): boolean => /^rcmarkcomment/.test(column) || noteColumns.some((one) => one === column);

/** What was entered for a line that has become this piece: notes stand beside those that the piece has. */
export const addToNotes = (piece: Remcost, entered: Partial<Remcost>): Partial<Remcost> =>
  Object.fromEntries(
    Object.entries(entered).map(([column, text]) => [
      column,
      isNote(column) ? combineNotes(piece[column as keyof Remcost] as string, text as string) : text,
    ]),
  );

const comments = numbersOfChecks(1, MAX_CHECKS).map((n) => columnsOfCheck(n).comment);

/** What the piece says when it has taken over what was noted on the other line. */
function withNotes(piece: Line, line: Line): Partial<Remcost> {
  const checks = splitCheckNames(piece.rcmarktypeall || line.rcmarktypeall);
  // One that no check has found yet names none: its comments stand in the places of the job's.
  const marked = line.rcmarktypeall ? checkResultsOf(line) : undefined;
  const marks = marked ? mergeCheckResults(checks, { local: checkResultsOf(piece), remote: marked }) : {};
  const placed = { ...line, ...(marked && mergeCheckResults(checks, { remote: marked })) };
  return {
    ...marks,
    ...Object.fromEntries(
      [...noteColumns, ...comments].map((column) => [column, combineNotes(piece[column], placed[column])]),
    ),
    ...Object.fromEntries(problemTypes.map(({ column }) => [column, line[column] === 'Y' ? 'Y' : piece[column]])),
    ...(lastCheckWithTick(marks) > lastCheckWithTick(piece) && { rclocation: line.rclocation }),
    rcdiary: addEntryIds(piece.rcdiary, line.rcdiary.split(',')),
  };
}

const isMarked = ({ clcheckedoff }: Claimentity): boolean => /[YMDC]/.test(clcheckedoff);

/** Where each visit is a check of its own. */
async function moveVisits(piece: Line, marked: readonly Claimentity[]): Promise<void> {
  const own = await claimentity.get({ custid: piece.riid });
  for (const { clcredid, cltype, rpidnumber, ...row } of marked) {
    const { clcheckedoff, clchecklocation, cldate, clddtime, clcheckby, clcheckname } = row;
    const state = { clcheckedoff, clchecklocation, cldate, clddtime, clcheckby, clcheckname };
    const there = own.find((one) => one.clcredid === clcredid);
    const keys = { clcustid: piece.riid, clclaimid: piece.inid, clcompositeid: piece.riid + clcredid };
    if (!there) await claimentity.save({ ...state, ...keys, clcredid, cltype, rpidnumber });
    else if (!isMarked(there)) await claimentity.saveState([there], state).saved;
  }
}

async function movePhotos(piece: Line, { tableID, rpidnumber }: Pick<Line, 'tableID' | 'rpidnumber'>): Promise<void> {
  const photos = await file.get({ rp: rpidnumber, table: 'Remcost' }, { fields: ['tableID', 'fiitem'] });
  const fimref = Number(piece.riid) ? piece.riid : '';
  const moved = photos.filter(({ fiitem }) => Number(fiitem) === tableID);
  if (moved.length)
    await database.save(
      'File',
      moved.map((photo) => ({ tableID: photo.tableID, fiitem: String(piece.tableID), fimref })),
    );
}

/** What this phone alone knows of a line that has become this piece. */
export async function moveLocalData(piece: Line, line: Pick<Line, 'tableID' | 'rpidnumber'>): Promise<void> {
  recordMergedLine(line.tableID, piece.tableID);
  await movePhotos(piece, line);
}

/**
 * The line becomes this piece, to which `more` is added. Answers whether it could: marks at a visit are tied to the
 * office's number of their piece.
 */
export async function mergeIntoItem(piece: Line, line: Line, more: Partial<Remcost> = {}): Promise<boolean> {
  const visits = Number(line.riid) ? (await claimentity.get({ custid: line.riid })).filter(isMarked) : [];
  if (visits.length && !Number(piece.riid)) return false;
  await moveLocalData(piece, line);
  await moveVisits(piece, visits);
  const changes = Object.entries({ ...more, ...withNotes(piece, line) }).filter(
    ([column, text]) => (piece[column as keyof Remcost] ?? '') !== text,
  );
  const cells = Object.fromEntries(changes);
  if ('rclocation' in cells && !lastCheckWithTick(piece))
    previousLocations.keep([piece], nameOfLastCheckWithTick({ ...piece, ...cells }));
  if (changes.length) await remcostTable.save({ ...cells, tableID: piece.tableID });
  Object.assign(piece, cells);
  await remcostTable.del(line.tableID);
  return true;
}
