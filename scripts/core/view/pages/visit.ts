import { effect } from '@preact/signals-core';
import { createState } from '#session/current';
import { type AppEvents, events } from '#session/events';
import type { Command } from '../controls/commands';
import { CancelledError } from '../dialogs/attempt';
import { spinner } from '../dialogs/spinner';

/** What a page changes about the buttons "< Previous" and "Next >". */
interface WorkflowOverrides {
  /** The page that "< Previous" opens: its address, or "back". */
  prev?: string;
  /** For a questionnaire: marks the task as done if all questions are answered. Returns whether it has done so. */
  complete?(): Promise<boolean>;
}

/**
 * The time that the user stays on one page. Everything that a page registers here, such as listeners, effects and
 * buttons, ends when the user leaves. If the page registers something too late, the next page doesn't get it either.
 */
export class PageVisit {
  readonly frameOptions = createState({
    floatingButton: undefined as Command | undefined,
    onBack: undefined as (() => unknown) | undefined,
    workflow: {} as WorkflowOverrides,
    isNavigationEnabled: true,
  });
  /** Undefined once the user has left. */
  #endCallbacks: (() => unknown)[] | undefined = [];
  readonly #pendingWork = new Set<Promise<unknown>>();

  get hasEnded(): boolean {
    return !this.#endCallbacks;
  }

  /** Runs the function at once if the user has left already. */
  onEnd(run: () => unknown): void {
    if (this.#endCallbacks) this.#endCallbacks.push(run);
    else run();
  }

  /**
   * If the user has left the page meanwhile, throws an error that ends the caller's work without a message to the user.
   */
  async throwIfEnded<T>(work: Promise<T>): Promise<T> {
    const result = await work;
    if (this.hasEnded) throw new CancelledError();
    return result;
  }

  /**
   * Keeps the user on the page until this work is done, because it would be lost without the page. The work must not
   * wait for the user or for the server.
   */
  delayLeaving(work: Promise<unknown>): void {
    this.#pendingWork.add(work);
    void work.finally(() => this.#pendingWork.delete(work));
  }

  async waitForPendingWork(): Promise<void> {
    while (this.#pendingWork.size) await spinner.showDuring(() => Promise.all(this.#pendingWork));
  }

  on<K extends keyof AppEvents>(name: K, listener: (detail: AppEvents[K]) => void): void {
    this.onEnd(events.on(name, listener));
  }

  /** If the function fails, this is only logged, because the user hasn't asked for anything. */
  onSyncEnd(load: (end: AppEvents['syncEnded']) => unknown): void {
    this.on('syncEnded', (end) => {
      Promise.resolve(end)
        .then(load)
        .catch((error) => error instanceof CancelledError || events.emit('failure', { label: 'Refresh', error }));
    });
  }

  loadNowAndAfterSync(load: () => Promise<void>): Promise<void> {
    this.onSyncEnd(() => load());
    return load();
  }

  addEffect(run: () => void): void {
    if (!this.hasEnded) this.onEnd(effect(run));
  }

  /** Shows a round button that floats over the page. Without a function, the button is removed. */
  setRefresh(run?: () => unknown, icon = 'refresh', text = 'Refresh'): void {
    this.frameOptions.floatingButton = run && { text, icon, run };
  }

  /** The back button runs this function once, instead of going back. */
  setBackFunction(run?: () => unknown): void {
    this.frameOptions.onBack = run;
  }

  setWorkflow(overrides: WorkflowOverrides = {}): void {
    this.frameOptions.workflow = overrides;
  }

  /** A page disables "< Previous" and "Next >" while it isn't ready to be left. */
  enableNavigation(enable = true): void {
    this.frameOptions.isNavigationEnabled = enable;
  }

  end(): void {
    const callbacks = this.#endCallbacks ?? [];
    this.#endCallbacks = undefined;
    for (const run of callbacks.toReversed()) run();
  }
}

const latest = createState({ visit: new PageVisit() });

/** Call this before the first `await`, because the user may open another page meanwhile. */
export const currentVisit = (): PageVisit => latest.visit;

export function startVisit(): PageVisit {
  const visit = new PageVisit();
  latest.visit = visit;
  return visit;
}
