import { getSetting } from '#session/codes';
import { runWorkerStep, type WorkerReply, type WorkerRequest, type WorkerSteps } from './workerSteps';

interface PendingStep {
  request: WorkerRequest;
  resolve(result: unknown): void;
  reject(error: unknown): void;
}

const pendingSteps = new Map<number, PendingStep>();
let thread: Worker | undefined;
let lastId = 0;

/** The step is removed, so that its promise is settled only once. */
function takePendingStep(id: number): PendingStep | undefined {
  const step = pendingSteps.get(id);
  pendingSteps.delete(id);
  return step;
}

/** Runs a step on the page's own thread. */
function runInline({ request: { stepName, input }, resolve, reject }: PendingStep): void {
  try {
    resolve(runWorkerStep(stepName, input));
  } catch (error) {
    reject(error);
  }
}

/** The worker thread couldn't be started, or has crashed, so its results would never come. */
function replaceLostThread(): void {
  thread?.terminate();
  thread = undefined;
  for (const id of [...pendingSteps.keys()]) runInline(takePendingStep(id)!);
}

function startThread(): Worker {
  const worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module', name: 'sync' });
  worker.onmessage = ({ data: { id, result, failure } }: MessageEvent<WorkerReply>) => {
    const step = takePendingStep(id);
    if (failure === undefined) step?.resolve(result);
    else step?.reject(new Error(failure));
  };
  worker.onerror = replaceLostThread;
  return worker;
}

/** For debugging, a setting turns the worker thread off. */
const shouldRunInline = (): boolean => typeof Worker === 'undefined' || getSetting('SyncVersion').check('Debug');

/**
 * Runs a slow step of the synchronisation in a worker thread, so that the screen doesn't freeze. If `signal` is
 * aborted, the promise is rejected at once.
 */
export function addWorker<K extends keyof WorkerSteps>(
  stepName: K,
  input: Parameters<WorkerSteps[K]>[0],
  signal?: AbortSignal,
): Promise<ReturnType<WorkerSteps[K]>> {
  return new Promise((resolve, reject) => {
    const id = ++lastId;
    const step: PendingStep = { request: { id, stepName, input }, resolve: resolve as PendingStep['resolve'], reject };
    if (shouldRunInline()) return runInline(step);
    pendingSteps.set(id, step);
    signal?.addEventListener('abort', () => takePendingStep(id)?.reject(signal.reason), { once: true });
    thread ??= startThread();
    thread.postMessage(step.request);
  });
}
