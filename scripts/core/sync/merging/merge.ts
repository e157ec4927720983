import { database, type TableName } from '#database/database';
import type { Taken } from '#database/rows';
import { mergeStamp } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';
import { movedAway } from '#records/diary/movedVisits';
import { isOfMarks } from '#records/items/checks/checkColumns';
import type { Incoming } from '../receiving/incoming';
import type { Renumbering } from '../receiving/renumber';
import type { Run } from '../run/run';
import { isAddedTo } from './joins';
import { add, after, type Edit, heard, readEdits } from './memory';
import { holds, isUnheard, overwritten, sentAgain } from './overwritten';
import { ownChange, written } from './ownChange';
import { finishedByLine, settleTimes } from './visitHours';
import { foundPiece, type Joined, join, only, type Pair, type Row } from './whoseWord';

/* Stores what has come of rows in which two have written. */

const visitLetter = ['clcheckedoff'];

/** What the check of a piece at a visit says of the piece itself. */
const ofPiece = (changes: Row, { clcustid }: Row): Statement[] =>
  ownChange('Remcost', changes, `Y${clcustid}`, { key: 'rcinvent || riid' });

/** Writes what has come of a row; what nobody here has entered goes to the office as well. */
function write(run: Run, { table, own, received, edits }: Pair, { colleagues, changes, piece }: Joined): Statement[] {
  const id = Number(own.tableID);
  const others = only(changes, (column) => !edits.has(column));
  // A message that is being written names only what was edited before it.
  if (Object.keys({ ...others, ...piece }).length) run.answer.isCut = true;
  // Who goes on in the other's words, or works out what follows from both, knows of them: the time of the row says so. Ticks
  // say it themselves, and so do joined texts that have all words of both.
  const saysIt = (column: string) =>
    isAddedTo(column) &&
    holds(changes[column] ?? own[column] ?? '', received[column] ?? '', edits.get(column)?.known[0]);
  const isKnowing = !!Object.keys(others).length || colleagues.some((column) => !isOfMarks(column) && !saysIt(column));
  const stamp: Row = isKnowing ? { lastupdated: mergeStamp() } : {};
  return [
    ...heard(table, id, received, colleagues),
    ...ownChange(table, others, id),
    ...ofPiece(piece, own),
    ...written(table, { ...only(changes, (column) => edits.has(column)), ...stamp }, id),
  ];
}

/** Lays a row under what waits of it, and of what was sent under that which a colleague has written over. */
function mergeRow(
  run: Run,
  pair: Pair,
  sent: readonly Taken[],
  isAnswer: boolean,
  notices: Incoming['notices'],
): Statement[] {
  const { table, own, received } = pair;
  const asSent = [...pair.edits].map(([column, { known }]) => [column, known[0] ?? own[column]]);
  const lost = overwritten(sent, { ...own, ...Object.fromEntries(asSent) }, received);
  const edits = new Map<string, Edit>();
  for (const change of lost) add(edits, change);
  // What waits has been entered since.
  for (const [column, edit] of pair.edits) edits.set(column, after(edits.get(column), edit));
  // Who has found at a visit what was missed here may have sent at the same moment.
  const hasMet = sent.some((change) => isUnheard(change, received));
  if (!edits.size) return hasMet ? ofPiece(foundPiece(pair, visitLetter, new Set(visitLetter)), own) : [];
  const joined = join({ ...pair, edits }, isAnswer);
  const statements = write(run, { ...pair, edits }, joined);
  if (joined.left.some((column) => !column.startsWith('ddcompleted')))
    notices.push(movedAway(own, received, joined.left));
  if (!lost.length) return statements;
  run.answer.isCut = true;
  const again = new Set(lost.flatMap(({ sdata }) => sdata.split(',')));
  const there = only(received, (column) => again.has(column) && column !== 'lastupdated');
  const known = heard(table, Number(own.tableID), there, Object.keys(there));
  // What waits again stays as it is here.
  for (const column of again) delete received[column];
  return [...sentAgain(lost), ...known, ...statements];
}

/**
 * For the transaction that lays the received rows of these tables under the edits that still wait, and under those of the
 * `taken` ones that a colleague has written over.
 */
export async function mergeRows(
  run: Run,
  { set, settled, notices, answers, returned }: Incoming,
  renumbered: readonly Renumbering[],
  taken: readonly Taken[],
  isWanted: (table: string) => boolean,
): Promise<Statement[]> {
  const numbers = new Map<string | undefined, string>(renumbered.map(({ from, to }) => [from, to]));
  const answering = new Set<unknown>(Object.values(answers).flat());
  const statements: Statement[] = [];
  for (const [table, rows] of Object.entries(set).filter(([name]) => isWanted(name))) {
    const received = new Map(rows.flatMap((row) => (row.tableID ? [[Number(row.tableID), row]] : [])));
    const edits = received.size ? await readEdits(run, table, new Set(received.keys()), settled) : new Map();
    const met = taken.filter(({ stable, sid }) => stable === table && received.has(Number(sid)));
    const val = [...new Set([...edits.keys(), ...met.map(({ sid }) => Number(sid))])];
    if (!val.length) continue;
    const finished = table === 'Diary' ? await finishedByLine(run, set) : undefined;
    const conditions = [{ name: 'tableID', op: 'in', val }] as const;
    // What was deleted here and comes back is not stored yet.
    const back = (returned[table] ?? []).map(({ tableID, before }) => ({ ...before, tableID }));
    for (const stored of [...(await database.q({ table: table as TableName, conditions, db: run.db })), ...back]) {
      const before = stored as object as Row;
      const own: Row = { ...before, rpidnumber: numbers.get(before.rpidnumber) ?? before.rpidnumber ?? '' };
      const theirs = received.get(stored.tableID) as Record<string, string>;
      const waiting = edits.get(stored.tableID) ?? new Map<string, Edit>();
      if (finished) settleTimes(waiting, finished.has(own.ddid));
      const pair = { table, own, received: theirs, edits: waiting };
      const isAnswer = answering.has(theirs);
      const sent = isAnswer ? [] : met.filter(({ sid }) => Number(sid) === stored.tableID);
      // A row that can't be joined holds up no other, and nothing that waits. What was changed in it here stands.
      try {
        statements.push(...mergeRow(run, pair, sent, isAnswer, notices));
      } catch (error) {
        database.err('Sync')(error);
      }
    }
  }
  return statements;
}
