/** In milliseconds. Reads and writes wait at most this long while a database is being opened or built. */
const MAX_WAITING_TIME = 10_000;

let isReady = false;
/** The functions that continue the waiting reads and writes. */
const waitingCallbacks = new Set<() => void>();

export function setDatabaseReady(ready: boolean): void {
  isReady = ready;
  if (!ready) return;
  for (const onReady of waitingCallbacks) onReady();
  waitingCallbacks.clear();
}

/** Waits until the databases are open. Resolves with true then, or with false if that takes more than ten seconds. */
const becomesReadyInTime = (): Promise<boolean> =>
  new Promise((resolve) => {
    const onReady = () => {
      clearTimeout(timeout);
      resolve(true);
    };
    const timeout = setTimeout(() => {
      waitingCallbacks.delete(onReady);
      resolve(false);
    }, MAX_WAITING_TIME);
    waitingCallbacks.add(onReady);
  });

export interface AccessOptions {
  /** Continues even if the databases aren't ready: at once with `nowait`, otherwise after the longest waiting time. */
  force?: boolean;
  /** Doesn't wait: if the databases aren't ready, fails at once, or continues at once with `force`. */
  nowait?: boolean;
}

/** Waits until the databases are open. Rejects if that takes too long, unless `force` is true. */
export async function waitUntilReady({ force = false, nowait = false }: AccessOptions = {}): Promise<void> {
  if (isReady || (force && nowait)) return;
  const isReadyInTime = !nowait && (await becomesReadyInTime());
  if (!isReadyInTime && !force) throw new Error('Query dropped; database not ready.');
}
