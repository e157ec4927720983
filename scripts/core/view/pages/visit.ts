import { effect } from '@preact/signals-core';
import { createState } from '#session/current';
import { type AppEvents, events } from '#session/events';
import type { Command } from '../controls/commands';
import { CancelledError } from '../dialogs/attempt';
import { spinner } from '../dialogs/spinner';

/** What a page makes of the workflow bar. */
interface WorkflowOverrides {
  /** Where "< Previous" leads: "back", or a page address. */
  prev?: string;
  /** For a questionnaire: finishes its task, and answers true, when nothing is left to answer. */
  complete?(): Promise<boolean>;
}

/**
 * One stay on a page. The frame is drawn from the newest visit only, so whatever a screen sets up here ends when the
 * user goes on, however late it is set.
 */
export class Visit {
  readonly frameOptions = createState({
    floatingButton: undefined as Command | undefined,
    onBack: undefined as (() => unknown) | undefined,
    workflow: {} as WorkflowOverrides,
    isNavigationEnabled: true,
  });
  #endings: (() => unknown)[] | undefined = [];
  readonly #unfinished = new Set<Promise<unknown>>();

  get hasEnded(): boolean {
    return !this.#endings;
  }

  /** Runs when the user leaves; at once when he has left already. */
  onEnd(run: () => unknown): void {
    if (this.#endings) this.#endings.push(run);
    else run();
  }

  /** Hands the answer on while the user is still here. Otherwise it ends the caller's work, and nobody is told. */
  async throwIfEnded<T>(work: Promise<T>): Promise<T> {
    const answer = await work;
    if (this.hasEnded) throw new CancelledError();
    return answer;
  }

  /** Work that is lost without its page: the user goes on when it is done. It waits neither for him nor for the office. */
  delayLeaving(work: Promise<unknown>): void {
    this.#unfinished.add(work);
    void work.finally(() => this.#unfinished.delete(work));
  }

  /** Comes back when the page can be left. */
  async waitForPendingWork(): Promise<void> {
    while (this.#unfinished.size) await spinner.showDuring(() => Promise.all(this.#unfinished));
  }

  on<K extends keyof AppEvents>(name: K, listener: (detail: AppEvents[K]) => void): void {
    this.onEnd(events.on(name, listener));
  }

  /** Shows anew what a sync may have changed. The user has not asked for it: a failure belongs into the log only. */
  onSyncEnd(load: (end: AppEvents['syncEnded']) => unknown): void {
    this.on('syncEnded', (end) => {
      Promise.resolve(end)
        .then(load)
        .catch((error) => error instanceof CancelledError || events.emit('failure', { label: 'Refresh', error }));
    });
  }

  /** Shows what `load` reads: now, and again after each sync. */
  loadAndFollowSync(load: () => Promise<void>): Promise<void> {
    this.onSyncEnd(() => load());
    return load();
  }

  /** Runs now, and again whenever a signal that it reads changes. */
  addEffect(run: () => void): void {
    if (!this.hasEnded) this.onEnd(effect(run));
  }

  /** The round button that floats over the page; without an action there is none. */
  setRefresh(run?: () => unknown, icon = 'refresh', text = 'Refresh'): void {
    this.frameOptions.floatingButton = run && { text, icon, run };
  }

  /** What the next press of the back button does, once, in place of going back. */
  setBackFunction(run?: () => unknown): void {
    this.frameOptions.onBack = run;
  }

  setWorkflow(own: WorkflowOverrides = {}): void {
    this.frameOptions.workflow = own;
  }

  /** A screen that is not ready to be left holds "< Previous" and "Next >" back. */
  enableNavigation(enable = true): void {
    this.frameOptions.isNavigationEnabled = enable;
  }

  end(): void {
    const endings = this.#endings ?? [];
    this.#endings = undefined;
    for (const run of endings.toReversed()) run();
  }
}

const newest = createState({ visit: new Visit() });

/** The visit of the page on screen. Take it before the first `await`: afterwards it may be another page's. */
export const currentVisit = (): Visit => newest.visit;

export function startVisit(): Visit {
  const visit = new Visit();
  newest.visit = visit;
  return visit;
}
