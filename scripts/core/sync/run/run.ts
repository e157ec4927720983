import { type Db, database } from '#database/database';
import { cipher } from '#session/access/cipher';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import type { CodeRow } from '#session/rows';
import { plainDates } from '#values/time/dates';
import { type Login, type SyncRequest, sessionLogin } from '../wire/request';
import type { SyncType } from './kinds';
import { currentSyncID } from './syncID';
import { createSyncResult, type SyncResult } from './syncResult';

/**
 * How the user's own request treats the changes that wait: it leaves them where they are, or takes them along and asks
 * for their jobs. The settings that hold back timed runs don't count for it; a run without a mode goes by them.
 */
export type SyncMode = 'alone' | 'withChanges';

/** One request on its way, with everything that it must not share with the next one. */
export interface SyncRun {
  readonly mode?: SyncMode;
  /** Somebody waits for it, and can be told what went wrong. */
  readonly isAwaited: boolean;
  /** It brings nothing back but what became of its own rows. */
  readonly isSendOnly: boolean;
  /** Ties the requests of one user action together. */
  readonly syncID: string;
  readonly kind: SyncType;
  readonly request: SyncRequest;
  /** It fetches the device's own codes. Everything else ends with its user's session. */
  readonly isForDevice: boolean;
  readonly user: CodeRow;
  /** Under which name the session was when this was asked; "" when nobody was signed in. */
  readonly username: string;
  readonly db: Db;
  login(): Login;
  /** The time from which the next request must ask: what the office learns after it may be missing here. */
  nextSyncToken: string;
  /** The office's time when it told what is new about the changes that go now; "" when it was not asked. */
  updatesReceivedAt: string;
  /** Its lines in the log. */
  readonly log: string[];
  /** What becomes of it, for whoever asked. */
  readonly syncResult: SyncResult;
  readonly signal: AbortSignal;
  abort(): void;
  /** Records as "table/row id" whose news counts whatever the settings say: they are about to be sent. */
  readonly recordsToSend?: ReadonlySet<string>;
}

export class AbandonedError extends Error {
  override readonly name = 'AbandonedError';
}

/** With `awaited`, somebody waits for it, and it belongs to the user action that is open. */
export function createRun(kind: SyncType, request: SyncRequest = {}, awaited?: { mode?: SyncMode }): SyncRun {
  const session = { ...current.sync };
  const stop = new AbortController();
  return {
    mode: awaited?.mode,
    isAwaited: !!awaited,
    isSendOnly: !/^(no?)?$/i.test(request.sendOnly ?? ''),
    syncID: awaited ? currentSyncID() : '',
    kind,
    request,
    isForDevice: kind === 'CodeSync_ALL',
    user: current.user,
    username: session.username,
    db: database.getDb(),
    login() {
      const { username, password, loginSync } = request;
      if (loginSync && username) return { username, password: cipher.dec(password ?? '') };
      return username && password ? { username, password } : sessionLogin(session);
    },
    nextSyncToken: plainDates.toToken(),
    updatesReceivedAt: '',
    log: [],
    syncResult: createSyncResult(),
    signal: stop.signal,
    abort: () => stop.abort(),
  };
}

/**
 * The run while it sends changes or hears what is new in jobs: what the office answers then is neither the table that the
 * run fetches anew nor the operation that it asks for. Of new messages the user hears, unless he is fetching them all.
 */
export const deriveRun = (run: SyncRun, request: SyncRequest = { silent: true }): SyncRun => ({
  ...run,
  kind: run.kind === 'ChatSync_ALL' ? 'JobSync' : 'ChatSync',
  request,
});

/** Whether he who asked still works here: a reply may end after his session. */
export const isSameSession = ({ db, username }: SyncRun): boolean =>
  db === database.getDb() && username === current.sync.username;

/** To be called after every wait: a cancelled run must not go on. */
export function throwIfCancelled({ signal }: SyncRun): void {
  if (signal.aborted) throw new AbandonedError();
}

export function log(run: SyncRun, text: string): void {
  run.log.push(text);
  database.logMessage(text);
}

/** What went wrong and where, for whoever reads the log to look for a fault. */
export function formatErrorForLog(error: unknown): string {
  const { message, stack } = error instanceof Error ? error : { message: '', stack: '' };
  return `${message || 'Blank message'} - ${stack || 'No stack trace'}`;
}

/** Whether this run may send, or receive, what belongs to the user. */
export function isSyncAllowed(run: SyncRun, what: 'Send' | 'Receive'): boolean {
  if (what === 'Receive' && run.isSendOnly) return false;
  const mode = getSetting('BackgroundSyncMode').value;
  return !!run.mode || !mode || mode.includes(what);
}
