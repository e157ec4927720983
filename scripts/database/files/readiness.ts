/** Statements wait here while a database is being opened or built. */
const LONGEST_WAIT = 10_000;

let isOpen = false;
const waiting = new Set<() => void>();

export function setDatabaseReady(ready: boolean): void {
  isOpen = ready;
  if (!ready) return;
  for (const go of waiting) go();
  waiting.clear();
}

const becomesReady = (): Promise<boolean> =>
  new Promise((resolve) => {
    const go = () => {
      clearTimeout(timer);
      resolve(true);
    };
    const timer = setTimeout(() => {
      waiting.delete(go);
      resolve(false);
    }, LONGEST_WAIT);
    waiting.add(go);
  });

export interface AccessOptions {
  /** May run while a database is being opened: at once with `nowait`, else after the longest wait. */
  force?: boolean;
  /** Does not wait for an opening to end. */
  nowait?: boolean;
}

export async function waitUntilReady({ force = false, nowait = false }: AccessOptions = {}): Promise<void> {
  if (isOpen || (force && nowait)) return;
  const ready = !nowait && (await becomesReady());
  if (!ready && !force) throw new Error('Query dropped; database not ready.');
}
