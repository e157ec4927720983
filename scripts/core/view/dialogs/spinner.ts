import { effect, signal } from '@preact/signals-core';
import { html } from 'lit';
import { screen } from '#device/screen';
import { translate } from '#session/language/translation';
import { modals } from './modals';

interface BusyWork {
  /** The number of the dialog that was on top when the work began. */
  topModalAtStart: number;
  lockCode?: string;
}

const runningWork = signal<readonly BusyWork[]>([]);
const isAllowed = signal(true);
const onCancel = signal<(() => unknown) | undefined>(undefined);

function endBusyWork(work?: BusyWork): void {
  if (work && runningWork.peek().includes(work))
    runningWork.value = runningWork.peek().filter((other) => other !== work);
}

function startBusyWork(lockCode?: string): () => void {
  const work = { topModalAtStart: modals.topSerial(), lockCode };
  runningWork.value = [...runningWork.peek(), work];
  return () => endBusyWork(work);
}

effect(() => screen.keepAwake(runningWork.value.length > 0, 'spinner'));

/** The busy indicator. It is shown until all work that needs it has ended. */
export const spinner = {
  async showDuring<T>(work: () => Promise<T>): Promise<T> {
    const hide = startBusyWork();
    try {
      return await work();
    } finally {
      hide();
    }
  },

  /** Returns the function that hides the busy indicator. */
  show: (): (() => void) => startBusyWork(),

  /**
   * If the work itself opens a dialog, the busy indicator is hidden until that dialog closes. An `effect` that calls
   * this runs again when the result changes.
   */
  isSpinning: (): boolean =>
    isAllowed.value && runningWork.value.some(({ topModalAtStart }) => topModalAtStart >= modals.topSerial()),

  /** Without a function, there is no "Cancel" button. */
  setCancelAction(cancel?: () => unknown): void {
    onCancel.value = cancel;
  },
  cancelAction: () => onCancel.value,

  /** Work that shows its own progress turns the busy indicator off, and then on again. */
  canSpin(isOn: boolean): void {
    isAllowed.value = isOn;
  },

  async progressBar<T>(work: (report: (value: number, maximum: number) => void) => Promise<T>): Promise<T> {
    const progress = signal(0);
    const running = work((value, maximum) => {
      progress.value = maximum ? value / maximum : 0;
    });
    const ended = running.catch(() => undefined);
    void modals.show((close) => {
      void ended.then(() => close());
      const content = html`<progress aria-label=${translate('Progress')} .value=${progress.value}></progress>`;
      return { id: 'progressModal', title: 'Please wait', content, buttons: [], onBack() {} };
    });
    return running;
  },

  /** For the login, so that the user can always begin, whatever work is still running. */
  forceReset(): void {
    runningWork.value = [];
    isAllowed.value = true;
  },

  // The app only calls this with `false` so far. Keep it and its name.
  /** For work that starts and ends in different functions. Each `false` ends one `true` with the same lock code. */
  spin(on: boolean, _message: string, lockCode: string): void {
    if (on) startBusyWork(lockCode);
    else endBusyWork(runningWork.peek().find((work) => work.lockCode === lockCode));
  },
};
