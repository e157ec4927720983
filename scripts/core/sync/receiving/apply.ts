import { type ChangeSet, database } from '#database/database';
import { events } from '#session/events';
import { check, isHere, type Run } from '../engine/run';
import type { JobsEntry } from '../wire/request';
import { settleAnswers } from './answers';
import { addUserCodes, refreshBuffer } from './codeNews';
import { codeDeletions, deletions } from './deletions';
import { joinFiles, keepLogos, newFiles } from './files';
import { dropOtherCodes, dropOtherMessages } from './fullDownload';
import { countRows, type Incoming, sortIncoming } from './incoming';
import { jobRows } from './jobRows';
import { findNews } from './notices';
import { refreshCurrent } from './refreshCurrent';
import { findRenumbered, followNumbers, moveItems, type Renumbering } from './renumber';
import type { ReceivedTables, Stamps } from './reply';

declare module '#session/events' {
  interface AppEvents {
    /** Rows from the office are stored: how many for each job, by the office's names of the tables. */
    syncReceived: { counts: Record<string, Record<string, number>> };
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
  updates.File = [...(updates.File ?? []), ...files];
}

interface Stored {
  incoming: Incoming;
  renumbered: Renumbering[];
  announceNews(): void;
}

/**
 * The rows, the job's new position and number, and the end of the changes that the office now has stand in one
 * transaction: whenever the app is stopped, either all of it holds or none.
 */
async function store({ run, asked, sent, updates, stamps }: Answered): Promise<Stored> {
  // The outcome of a change of password is for its screen, not for the log of events.
  const { Event, ...others } = updates;
  const incoming = await sortIncoming(run, run.kind === 'ChangePassword' ? others : updates, asked, sent);
  await addFiles(run, updates, incoming);
  const renumbered = await findRenumbered(run, incoming.answers.Removal);
  const announceNews = await findNews(run, incoming);
  incoming.set.Removal = await jobRows(run, asked, incoming, renumbered, stamps);
  const codesAlso = [...(await codeDeletions(incoming)), ...(await dropOtherCodes(run, incoming))];
  check(run);
  await database.saveReceived(incoming.set as ChangeSet, {
    db: run.db,
    settled: incoming.settled,
    also: [
      ...renumbered.flatMap(moveItems),
      ...settleAnswers(incoming.answers),
      ...deletions(incoming),
      ...dropOtherMessages(run, incoming),
    ],
    codesAlso,
  });
  return { incoming, renumbered, announceNews };
}

/** Stores what the office sent. A row that is deleted here while it is looked for must not come back: writers wait. */
export async function applyReply(answered: Answered): Promise<string[]> {
  const { run, updates } = answered;
  addUserCodes(run, updates);
  const { incoming, renumbered, announceNews } = await database.hold(run.db, () => store(answered));
  events.emit('syncReceived', { counts: countRows(updates) });
  await refreshBuffer(run, incoming);
  if (isHere(run)) {
    await followNumbers(run, renumbered);
    await refreshCurrent(run, incoming);
    announceNews();
  }
  return incoming.jobs;
}
