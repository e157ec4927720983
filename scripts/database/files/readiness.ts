const MAX_WAITING_TIME = 10_000;

let isReady = false;
const waitingCallbacks = new Set<() => void>();

export function setDatabaseReady(ready: boolean): void {
  isReady = ready;
  if (!ready) return;
  for (const onReady of waitingCallbacks) onReady();
  waitingCallbacks.clear();
}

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
  /** Continues even if the databases aren't open: at once with `nowait`, otherwise after ten seconds. */
  force?: boolean;
  /** Doesn't wait: if the databases aren't open, fails at once, or continues at once with `force`. */
  nowait?: boolean;
}

export async function waitUntilReady({ force = false, nowait = false }: AccessOptions = {}): Promise<void> {
  if (isReady || (force && nowait)) return;
  const isReadyInTime = !nowait && (await becomesReadyInTime());
  if (!isReadyInTime && !force) throw new Error('Query dropped; database not ready.');
}
