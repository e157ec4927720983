import { database } from '#database/database';
import type { Claimentity, Remcost } from '#database/rows';
import { lists } from '#session/codes';
import { file } from '../files/file';
import { claimentity } from '../jobs/claimentity';
import { namesIn } from './checks/checkColumns';
import { lastFoundIn } from './checks/checkMarks';
import { mergeMarks } from './checks/mergeChecks';
import { placesBefore } from './checks/placesBefore';
import { isGiven } from './labelOf';
import { notePiece, noteReturn } from './presentLine';
import { remcostTable } from './remcostTable';
import { codeIn, isSameLabel } from './scannedLabels';
import { UNKNOWN_ITEM } from './standIns';
import { VOIDED } from './voided';

/*
 * A line that was made for an unknown label stands for a piece. When that has come, it takes over what was noted on the
 * line: its ticks, notes and photos. Of two lines that two phones have made for one label, one stays.
 */

type Line = Remcost & { tableID: number };

const labels = ['rcbarcode', 'rcno'] as const;

const isSame = (label: string, other: string, job: string): boolean =>
  isGiven(label) && isSameLabel(codeIn(label, job), codeIn(other, job));

/** A piece that was given no barcode, or no number, bears the other on its label. */
const onlyLabel = (line: Line): string => {
  const [label = '', ...others] = labels.map((one) => line[one]).filter(isGiven);
  return others.length ? '' : label;
};

/** As a scan would find the piece, the surest way first. */
const waysToBear: ((line: Line, other: Line) => boolean)[] = [
  (line, other) => labels.some((label) => isSame(line[label], other[label], line.rpidnumber)),
  (line, other) => isSame(onlyLabel(line), onlyLabel(other), line.rpidnumber),
];

function withLabelOf(line: Line, others: readonly Line[]): readonly Line[] {
  const ofJob = others.filter(({ rpidnumber }) => rpidnumber === line.rpidnumber);
  return waysToBear.map((bears) => ofJob.filter((other) => bears(line, other))).find((found) => found.length) ?? [];
}

const numberOf = ({ riid }: Line): number => Number(riid) || Number.POSITIVE_INFINITY;

/** Every phone keeps the same one. */
const byNumber = (one: Line, other: Line): number =>
  numberOf(one) === numberOf(other) ? one.tableID - other.tableID : numberOf(one) - numberOf(other);

const actual = (jobs: readonly string[]) =>
  [
    { name: 'rpidnumber', op: 'in', val: [...jobs] },
    { name: 'rcinvent', op: 'eq', val: 'Y' },
    { name: 'rcactuals', op: 'eq', val: 'A' },
  ] as const;

/** The lines of these jobs that were made for unknown labels. */
export const readStandIns = async (jobs: readonly string[]): Promise<readonly Line[]> =>
  jobs.length ? remcostTable.get([...actual(jobs), { name: 'rcdesc', op: 'eq', val: UNKNOWN_ITEM }]) : [];

function readPieces(jobs: readonly string[], standIns: readonly Line[]): Promise<readonly Line[]> {
  const codes = standIns.flatMap((line) =>
    labels.flatMap((label) => {
      const code = codeIn(line[label], line.rpidnumber);
      return isGiven(code) ? [code, `${line.rpidnumber}-${code}`] : [];
    }),
  );
  const val = codes.map((code) => code.toUpperCase());
  return remcostTable.get([
    ...actual(jobs),
    { name: 'rctype', op: 'in', val: 'Furniture,Object,Packing' },
    { name: 'rcdesc', op: 'nin', val: [UNKNOWN_ITEM, VOIDED] },
    labels.map((label) => [{ name: `upper(${label})`, op: 'in', val } as const]),
  ]);
}

const bothNotes = (...notes: (string | undefined)[]): string =>
  [...new Set(notes.flatMap((note) => note?.split('\n') ?? []))].filter(Boolean).join('\n');

export const noteColumns = ['rccondition', 'rccurrentcondition', 'rcitemcomment'] as const;
const isNote = (column: string): boolean => /^rcmarkcomment/.test(column) || noteColumns.some((one) => one === column);

/** What was entered for a line that has become this piece: notes stand beside those that the piece has. */
export const besideNotes = (piece: Remcost, entered: Partial<Remcost>): Partial<Remcost> =>
  Object.fromEntries(
    Object.entries(entered).map(([column, text]) => [
      column,
      isNote(column) ? bothNotes(piece[column as keyof Remcost] as string, text as string) : text,
    ]),
  );

const flagColumns = ['rcmissing', 'rcnotdelivered', 'rcnotcollected'] as const;

/** What the piece says when it has taken over what was noted on the other line. */
function withNotes(piece: Line, line: Line): Partial<Remcost> {
  const [own, theirs] = [piece, line].map(({ rcmarktypeall }) => namesIn(rcmarktypeall)) as [string[], string[]];
  const checks = (own.length ? own : theirs).map((name) => ({
    name,
    own: own.indexOf(name) + 1,
    theirs: theirs.indexOf(name) + 1,
  }));
  const marks = checks.length ? mergeMarks({ own: piece, theirs: line, edited: new Set('*') }, checks) : {};
  const entries = line.rcdiary.split(',').filter((entry) => entry && !lists(piece.rcdiary, entry));
  return {
    ...marks,
    ...Object.fromEntries(noteColumns.map((column) => [column, bothNotes(piece[column], line[column])])),
    ...Object.fromEntries(flagColumns.map((column) => [column, line[column] === 'Y' ? 'Y' : piece[column]])),
    ...(lastFoundIn(marks) > lastFoundIn(piece) && { rclocation: line.rclocation }),
    rcdiary: [piece.rcdiary, ...entries].filter(Boolean).join(),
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
    else if (!isMarked(there)) await claimentity.mark([there], state).saved;
  }
}

async function movePhotos(piece: Line, { tableID, rpidnumber }: Line): Promise<void> {
  const photos = await file.get({ rp: rpidnumber, table: 'Remcost' }, { fields: ['tableID', 'fiitem'] });
  const fimref = Number(piece.riid) ? piece.riid : '';
  const moved = photos.filter(({ fiitem }) => Number(fiitem) === tableID);
  if (moved.length)
    await database.save(
      'File',
      moved.map((photo) => ({ tableID: photo.tableID, fiitem: String(piece.tableID), fimref })),
    );
}

/** Answers whether the piece could take it over: marks at a visit are tied to the office's number of their piece. */
async function takeOver(piece: Line, line: Line, isGone: boolean): Promise<boolean> {
  const visits = Number(line.riid) ? (await claimentity.get({ custid: line.riid })).filter(isMarked) : [];
  if (visits.length && !Number(piece.riid)) return false;
  notePiece(line.tableID, piece.tableID);
  await movePhotos(piece, line);
  if (isGone) return true;
  await moveVisits(piece, visits);
  const changes = Object.entries(withNotes(piece, line)).filter(
    ([column, text]) => (piece[column as keyof Remcost] ?? '') !== text,
  );
  const news = Object.fromEntries(changes);
  if ('rclocation' in news && !lastFoundIn(piece)) placesBefore.keep([piece]);
  if (changes.length) await remcostTable.save({ ...news, tableID: piece.tableID });
  Object.assign(piece, news);
  await remcostTable.del(line.tableID);
  return true;
}

/**
 * Brings the lines that were made for unknown labels together with their pieces. Of those that were there `before`, a
 * colleague's phone may have done so already, which knows nothing of the photos here. Where several pieces bear the
 * label, the line waits until only one does. Answers whether anything has changed.
 */
export async function joinStandIns(jobs: readonly string[], before: readonly Line[] = []): Promise<boolean> {
  const there = await readStandIns(jobs);
  for (const { tableID } of there) noteReturn(tableID);
  const gone = before.filter((line) => !there.some(({ tableID }) => tableID === line.tableID));
  const all = [...there, ...gone];
  if (!all.length) return false;
  const pieces = await readPieces(jobs, all);
  const kept: Line[] = [];
  let hasChanged = false;
  for (const line of [...there.toSorted(byNumber), ...gone]) {
    const known = withLabelOf(line, pieces);
    const [piece] = known.length === 1 ? known : withLabelOf(line, kept);
    if (piece && (await takeOver(piece, line, gone.includes(line)))) hasChanged = true;
    else if (!gone.includes(line)) kept.push(line);
  }
  return hasChanged;
}
