import { type ChangeSet, database } from '#database/database';
import { isCode } from '#database/files/files';
import type { Taken } from '#database/rows';
import { breathe } from '#device/breathe';
import { expectPayments } from '#records/account/payments';
import { joinStandIns, readStandIns } from '#records/items/joinStandIns';
import { events } from '#session/events';
import { checksAgain, mergedChecks } from '../merging/checks';
import { mergeDoubles } from '../merging/doubles';
import { countAgain, countedHere } from '../merging/materialNeeds';
import { turnIntoChanges } from '../merging/memory';
import { mergeRows } from '../merging/merge';
import { readTaken, seen } from '../merging/overwritten';
import { followEntries } from '../merging/visitHours';
import { settleAnswers } from '../receiving/answers';
import { codeDeletions, deletions, keepHeads } from '../receiving/deletions';
import { findOwners } from '../receiving/fileOwners';
import { joinFiles, keepLogos, newFiles } from '../receiving/files';
import { answeredHere, renewFollowUps } from '../receiving/followUps';
import { roomForCodes, roomForMessages } from '../receiving/fullDownload';
import { countRows, type Incoming, sortIncoming } from '../receiving/incoming';
import { jobPositions, jobRows } from '../receiving/jobRows';
import { inPortions } from '../receiving/portions';
import { addUserCodes, keepOfficeCodes, refreshBuffer } from '../receiving/receivedCodes';
import { refreshCurrent } from '../receiving/refreshCurrent';
import { findRenumbered, followNumbers, moveItems, type Renumbering } from '../receiving/renumber';
import { roomForReturned } from '../receiving/returning';
import { check, isHere, mayDo, type Run } from '../run/run';
import type { ReceivedRow, ReceivedTables, Stamps } from '../wire/reply';
import type { JobsEntry } from '../wire/request';
import { findNotices } from './notices';

declare module '#session/events' {
  interface AppEvents {
    /** The office has taken in so many changes, and its rows are stored: how many for each job, by its names of the tables. */
    syncReceived: { counts: Record<string, Record<string, number>>; sent: number };
  }
}

export interface Answered {
  run: Run;
  /** What the message asked for. */
  asked: readonly JobsEntry[];
  /** Row ids of the change-log rows whose changes went along. */
  sent: readonly number[];
  updates: ReceivedTables;
  stamps: Stamps;
}

async function addFiles(run: Run, updates: ReceivedTables, { set }: Incoming): Promise<void> {
  if (!updates.GetFile) return;
  const files = joinFiles(updates.GetFile);
  keepLogos(run, [...(set.File ?? []), ...files]);
  if (!files.length) return;
  set.File = [...(set.File ?? []), ...(await newFiles(run, files))];
}

interface Stored {
  incoming: Incoming;
  renumbered: Renumbering[];
  announce(): void;
}

/** What the portions of a reply have brought so far. */
interface Progress {
  portions: number;
  /** What the office had taken before, and a colleague may have written over since. */
  taken: readonly Taken[];
  jobs: string[];
  /** The jobs whose own rows were stored. */
  begun: string[];
  upToDate: string[];
}

/**
 * The office's answers to sent rows, a job's new number and the end of the changes that the office now has stand in one
 * transaction: whenever the app is stopped, either all of it holds or none. The jobs' positions move with the last row.
 */
async function store(
  { run, asked, sent, updates, stamps }: Answered,
  progress: Progress,
  isLast: boolean,
): Promise<Stored> {
  // The outcome of a change of password is for its screen, not for the log of events.
  const { Event, ...others } = updates;
  const tables = run.kind === 'ChangePassword' ? others : updates;
  const incoming = await sortIncoming(run, tables, asked, sent, progress.begun);
  const kept = await keepHeads(run, incoming);
  await addFiles(run, updates, incoming);
  const renumbered = await findRenumbered(run, incoming.answers);
  const announce = await findNotices(run, incoming);
  const { rows, upToDate } = await jobRows(run, asked, incoming, renumbered, stamps);
  incoming.set.Removal = rows;
  progress.jobs.push(...incoming.jobs);
  progress.begun.push(...rows.map(({ rnumber }) => String(rnumber)));
  progress.upToDate.push(...upToDate);
  // What the first portion has stored must stay.
  const first = progress.portions ? [] : await roomForMessages(run, incoming);
  progress.portions += 1;
  const isOfUser = (table: string) => !isCode(table);
  const followed = [
    ...(await mergeRows(run, incoming, renumbered, progress.taken, isOfUser)),
    ...(await mergedChecks(run, incoming)),
  ];
  // A code that the user has changed stands in his file as well.
  const mergedCodes = await mergeRows(run, incoming, renumbered, [], isCode);
  const codesFirst = [...(await codeDeletions(incoming)), ...(await roomForCodes(run, incoming)), ...mergedCodes];
  const last = [
    jobPositions(progress.upToDate, stamps),
    seen(mayDo(run, 'Receive') ? asked.flatMap(({ Rpid }) => Rpid ?? []) : []),
  ];
  check(run);
  await database.saveReceived(incoming.set as ChangeSet, {
    db: run.db,
    settled: incoming.settled,
    first: [...first, ...roomForReturned(incoming)],
    codesFirst,
    also: [
      ...renumbered.flatMap((one) => moveItems(one)),
      ...settleAnswers(incoming.answers),
      ...followed,
      ...mergedCodes,
      ...followEntries(incoming),
      ...kept,
      ...deletions(incoming),
      ...(isLast ? last : []),
    ],
  });
  return { incoming, renumbered, announce };
}

/** A row that is deleted here while it is looked for must not come back: writers wait. */
async function applyPortion(answered: Answered, progress: Progress, isLast: boolean): Promise<() => void> {
  const { run } = answered;
  const { incoming, renumbered, announce } = await database.hold(run.db, () => store(answered, progress, isLast));
  await refreshBuffer(run, incoming);
  if (isHere(run)) {
    await followNumbers(run, renumbered);
    await refreshCurrent(run, incoming);
  }
  return announce;
}

/** A reply while it is taken in. */
interface Taking extends Answered, Progress {
  /** The jobs for whose inventory something came. */
  inventoried: readonly string[];
  /** The row ids of the reviews' questions that may have another answer now. */
  questions: number[];
}

/**
 * What has to follow once the rows are stored, in this order. Each step looks before they are at what it needs to know from
 * then, and says what is to be done afterwards. A user who has gone meanwhile hears the rest with his next reply.
 */
const steps: readonly ((taking: Taking) => unknown)[] = [
  ({ updates }) => expectPayments(updates.Diary ?? []),
  ({ run, updates }) => turnIntoChanges(run, updates.Claimentity),
  async (taking) => {
    taking.questions.push(...(await answeredHere(taking.run)));
    return async () => taking.questions.push(...(await mergeDoubles(taking.run)));
  },
  async ({ run, inventoried }) => {
    const counted = await countedHere(run.db, inventoried);
    return () => countAgain(run, counted);
  },
  async ({ inventoried }) => {
    const unknown = await readStandIns(inventoried);
    return () => joinStandIns(inventoried, unknown);
  },
  (taking) => () => renewFollowUps(taking.run, taking.questions),
  ({ run, updates }) =>
    () =>
      findOwners(run, updates),
];

const jobsIn = (rows: readonly ReceivedRow[] = []): string[] => [
  ...new Set(rows.flatMap(({ rpidnumber }) => String(rpidnumber || '') || [])),
];

/** Stores the rows portion by portion; between two of them, others have their turn. */
async function storeAll(answered: Answered, progress: Progress): Promise<void> {
  const [first = {}, ...others] = inPortions(answered.updates);
  const announcements = [await applyPortion({ ...answered, updates: first }, progress, !others.length)];
  try {
    for (const portion of others) {
      await breathe();
      announcements.push(
        await applyPortion({ ...answered, updates: portion, sent: [] }, progress, portion === others.at(-1)),
      );
    }
  } finally {
    // What is stored is never news again.
    if (isHere(answered.run)) for (const announce of announcements) announce();
  }
}

/** Takes in what the office sent; gives back the jobs for which rows came. */
export async function applyReply(answered: Answered): Promise<string[]> {
  const { run, updates, sent } = answered;
  keepOfficeCodes(run, updates);
  addUserCodes(run, updates);
  await checksAgain(run, updates.Reminvent);
  const taken = await readTaken(run);
  const progress: Progress = { portions: 0, taken, jobs: [], begun: [], upToDate: [] };
  const taking: Taking = { ...answered, ...progress, inventoried: jobsIn(updates.Reminvent), questions: [] };
  const following: unknown[] = [];
  for (const step of steps) if (isHere(run)) following.push(await step(taking));
  await storeAll(answered, taking);
  for (const follow of following)
    if (typeof follow === 'function' && isHere(run)) await Promise.resolve(follow()).catch(database.err('Sync'));
  if (updates.GetFile?.length) updates.File = [...(updates.File ?? []), ...joinFiles(updates.GetFile)];
  events.emit('syncReceived', { counts: countRows(updates), sent: sent.length });
  return [...new Set(taking.jobs)];
}
