import { getSetting } from '#session/codes';
import { runWorkerStep, type WorkerReply, type WorkerRequest, type WorkerSteps } from './workerSteps';

interface Pending {
  request: WorkerRequest;
  resolve(result: unknown): void;
  reject(error: unknown): void;
}

const pending = new Map<number, Pending>();
let thread: Worker | undefined;
let last = 0;

function take(id: number): Pending | undefined {
  const waiting = pending.get(id);
  pending.delete(id);
  return waiting;
}

function runInline({ request: { process, data }, resolve, reject }: Pending): void {
  try {
    resolve(runWorkerStep(process, data));
  } catch (error) {
    reject(error);
  }
}

/** A thread that can't be started, or that the device has ended, must not hold up what it was given. */
function onLost(): void {
  thread?.terminate();
  thread = undefined;
  for (const id of [...pending.keys()]) runInline(take(id)!);
}

function startThread(): Worker {
  const worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module', name: 'sync' });
  worker.onmessage = ({ data: { id, result, failure } }: MessageEvent<WorkerReply>) => {
    const waiting = take(id);
    if (failure === undefined) waiting?.resolve(result);
    else waiting?.reject(new Error(failure));
  };
  worker.onerror = onLost;
  return worker;
}

/** Whoever looks for a fault can have every step on the page's own thread. */
const isInline = (): boolean => typeof Worker === 'undefined' || getSetting('SyncVersion').check('Debug');

/** Runs a step on the worker thread. An aborted signal ends the wait for it. */
export function addWorker<K extends keyof WorkerSteps>(
  process: K,
  data: Parameters<WorkerSteps[K]>[0],
  signal?: AbortSignal,
): Promise<ReturnType<WorkerSteps[K]>> {
  return new Promise((resolve, reject) => {
    const id = ++last;
    const waiting: Pending = { request: { id, process, data }, resolve: resolve as Pending['resolve'], reject };
    if (isInline()) return runInline(waiting);
    pending.set(id, waiting);
    signal?.addEventListener('abort', () => take(id)?.reject(signal.reason), { once: true });
    thread ??= startThread();
    thread.postMessage(waiting.request);
  });
}
