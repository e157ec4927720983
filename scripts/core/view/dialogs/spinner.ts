import { effect, signal } from '@preact/signals-core';
import { html } from 'lit';
import { screen } from '#device/screen';
import { translate } from '#session/language/translation';
import { modals } from './modals';

interface Holder {
  /** The window that lay on top when the work began: one that the work opens itself has to be usable. */
  over: number;
  lockCode?: string;
}

const holders = signal<readonly Holder[]>([]);
const allowed = signal(true);
const ending = signal<(() => unknown) | undefined>(undefined);

function release(holder?: Holder): void {
  if (holder && holders.peek().includes(holder)) holders.value = holders.peek().filter((other) => other !== holder);
}

function hold(lockCode?: string): () => void {
  const holder = { over: modals.topSerial(), lockCode };
  holders.value = [...holders.peek(), holder];
  return () => release(holder);
}

effect(() => screen.keepAwake(holders.value.length > 0, 'spinner'));

/** The busy indicator. It counts its holders, and shows until the last one has let go. */
export const spinner = {
  /** Shows it for as long as this work takes. */
  async showDuring<T>(work: () => Promise<T>): Promise<T> {
    const letGo = hold();
    try {
      return await work();
    } finally {
      letGo();
    }
  },

  /** Answers the operation that lets go. */
  show: (): (() => void) => hold(),

  /** While it is on, the back button does nothing. Read inside an `effect`, it follows. */
  isSpinning: (): boolean => allowed.value && holders.value.some(({ over }) => over >= modals.topSerial()),

  /** How the user ends what he waits for, if it takes too long; without `by`, he can't. Read inside an `effect`, it follows. */
  setCancelAction(by?: () => unknown): void {
    ending.value = by;
  },
  cancelAction: () => ending.value,

  /** Who shows his own progress turns the indicator off for that time. */
  canSpin(on: boolean): void {
    allowed.value = on;
  },

  /** For long work that knows how far it is: it tells how much is done, and of how much. */
  async progressBar<T>(work: (tell: (value: number, maximum: number) => void) => Promise<T>): Promise<T> {
    const part = signal(0);
    const running = work((value, maximum) => {
      part.value = maximum ? value / maximum : 0;
    });
    const ended = running.catch(() => undefined);
    void modals.show((close) => {
      void ended.then(() => close());
      const content = html`<progress aria-label=${translate('Progress')} .value=${part.value}></progress>`;
      return { id: 'progressModal', title: 'Please wait', content, buttons: [], onBack() {} };
    });
    return running;
  },

  /** Ends it whoever holds it: a sign-in always starts with a free screen. */
  forceReset(): void {
    holders.value = [];
    allowed.value = true;
  },

  // Offered by name; the app itself only ends with it what others have begun.
  /** For work that begins and ends in different places: each stop ends one start with the same lock code. */
  spin(on: boolean, _message: string, lockCode: string): void {
    if (on) hold(lockCode);
    else release(holders.peek().find((holder) => holder.lockCode === lockCode));
  },
};
