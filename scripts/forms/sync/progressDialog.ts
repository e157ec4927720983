import { navigate } from '#core/navigation/navigate';
import { resumeChanges } from '#core/sync/sending/pausedChanges';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { spinner } from '#core/view/dialogs/spinner';
import { database } from '#database/database';
import { screen } from '#device/screen';
import { createState, current } from '#session/current';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import { type Progress, syncModal } from '#templates/sync/syncModalTemplate';
import type { SyncListRow } from './pending';
import { refreshSyncList, syncListState } from './syncList';
import { type LogLines, receivedLines, sendingLine, sentLines, syncedLine } from './syncResults';

export interface SyncTask {
  mode: 'Send' | 'Receive';
  params: string;
  /** The rows that it has to bring to the office: it is complete only when none of them waits any more. */
  shouldSend?(row: SyncListRow): boolean;
  /** Without the closing request, which takes along all other changes that wait. */
  shouldSkipFinalSync?: boolean;
  /** Rejects when a request fails. `goOn` ends it when the user has cancelled; `say` adds a line to the summary. */
  run(goOn: () => void, log: () => string, say: (line: string) => void): Promise<unknown>;
}

export class FileSyncError extends Error {
  override readonly name = 'FileSyncError';
}

const count = (rows: readonly SyncListRow[]): number => rows.reduce((sum, { syncchanges }) => sum + syncchanges, 0);

function stillWaiting(rows: readonly SyncListRow[]): string[] {
  const files = rows.filter(({ synctype }) => synctype === 'ZZFile').length;
  const changes = count(rows) - files;
  return rows.length ? [translate('Still waiting on this device: changes %1, files %2.', [changes, files])] : [];
}

const header = ({ mode, params }: SyncTask): string[] => [
  `Version: ${current.platform.version}`,
  `Platform: ${current.platform.platform}`,
  `Network: ${navigate.getConnection()}`,
  `Mode: ${mode}`,
  `Params: ${params}`,
  `User: ${current.user.ccode}`,
  'Awaiting Sync Results...',
];

function add(progress: Progress, { summary = [], details = [] }: Partial<LogLines>): void {
  progress.summary = [...progress.summary, ...summary];
  progress.details = [...progress.details, ...details];
}

/** Lets the window hear the engine, and takes the screen over from the busy indicator. Answers the end of it. */
function listen(progress: Progress): () => void {
  database.setLogFunction((line) => {
    progress.details = [line, ...progress.details];
    const [, number] = /Sending (\d+) records?\./.exec(line) ?? [];
    if (number) add(progress, { summary: [sendingLine(Number(number))] });
  });
  const stops = [
    events.on('syncSending', ({ rows, kind }) => add(progress, sentLines(rows, kind, progress.summary))),
    events.on('syncReceived', ({ counts, sent }) => {
      if (sent) add(progress, { summary: [syncedLine(sent)] });
      add(progress, receivedLines(counts, sent > 0));
    }),
  ];
  spinner.canSpin(false);
  screen.keepAwake(true, 'syncModal');
  return () => {
    for (const stop of stops) stop();
    database.setLogFunction();
    spinner.canSpin(true);
    screen.keepAwake(false, 'syncModal');
  };
}

function finish(
  progress: Progress,
  isComplete: boolean,
  waiting: readonly SyncListRow[],
  mode: SyncTask['mode'],
): void {
  const verdict = `${translate(isComplete ? 'Sync Complete' : 'Sync Not Complete')}.`;
  if (isComplete && !progress.summary.length) add(progress, { summary: [translate('No Updates Downloaded.')] });
  else if (!isComplete || mode === 'Send') add(progress, { summary: [verdict], details: [verdict] });
  add(progress, { summary: stillWaiting(waiting) });
  progress.phase = isComplete ? 'complete' : 'failed';
}

/** Runs a flow under the progress window, which stays open to be read. Answers whether the office has all of it. */
export async function runWithProgress(flow: SyncTask): Promise<boolean> {
  const { shouldSend = () => false } = flow;
  syncListState.receivedJobs = new Set();
  const total = count(syncListState.pending.filter(shouldSend));
  const progress = createState<Progress>({ phase: 'running', pane: 'Summary', summary: [], details: header(flow) });
  const part = () => (total ? Math.max(0, 1 - count(syncListState.pending.filter(shouldSend)) / total) : undefined);
  let isCancelled = false;
  const cancel = async (close: () => void) => {
    const answer = await message.confirm('Are you sure you want to cancel this sync?', { title: 'Cancel Sync?' });
    if (answer !== 1 || progress.phase !== 'running') return;
    isCancelled = true;
    await sync.syncCancel();
    close();
  };
  const goOn = () => {
    if (isCancelled) throw new Error('Sync was cancelled.');
  };
  void modals.show((close) => syncModal(progress, part(), { close, cancel: () => cancel(close) }));

  if (flow.mode === 'Send') resumeChanges();
  const stopListening = listen(progress);
  let isDone = false;
  try {
    const say = (line: string) => add(progress, { summary: [line], details: [line] });
    await flow.run(goOn, () => progress.details.join('\n'), say);
    goOn();
    if (!flow.shouldSkipFinalSync) await sync.finaliseSync();
    isDone = true;
  } catch (error) {
    const reason = (error instanceof Error ? error.message : String(error)) || 'The sync did not complete.';
    const ending = error instanceof FileSyncError ? `, ${translate('File sync failed.')}` : '.';
    add(progress, { summary: [translate('Sync Failed') + ending], details: [`Sync Failed, Result - ${reason}`] });
  }
  stopListening();

  const waiting = await refreshSyncList().catch(() => syncListState.pending);
  const isComplete = isDone && !waiting.some(shouldSend);
  finish(progress, isComplete, waiting, flow.mode);
  const cancelled = [translate('Sync was cancelled.'), ...stillWaiting(waiting)].join('\n');
  if (isCancelled && !isComplete) void message.alert(cancelled, { title: 'Sync Cancelled' });
  return isComplete;
}
