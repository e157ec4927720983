import { signal } from '@preact/signals-core';
import { screen } from '#device/screen';
import { lockOrientation } from '../shell/orientation';

const progress = signal({ value: 0, maximum: 100 });
const spinning = signal(false);
let held: string | undefined;
let allowed = true;

/** How far the work in the modal `progressModal` is. Read inside an `effect`, it follows. */
export const getProgress = () => progress.value;

/** The busy indicator. A lock code keeps it with the work that started it: nobody else's stop ends it. */
export const spinner = {
  /** Starts or stops it. The message is for the reader of the code: it is not shown. */
  spin(on: boolean, _message?: string, lockCode?: string): void {
    if (held && held !== lockCode) return;
    screen.keepAwake(on, 'spinner');
    if (!allowed) return;
    held = on ? lockCode : undefined;
    spinning.value = on;
  },

  /** Shows it for as long as this work takes. */
  async during<T>(lockCode: string, work: () => Promise<T>): Promise<T> {
    spinner.spin(true, '', lockCode);
    try {
      return await work();
    } finally {
      spinner.spin(false, '', lockCode);
    }
  },

  /** While it is on, the back button does nothing. Read inside an `effect`, it follows. */
  isSpinning: (): boolean => spinning.value,

  /** Who shows his own progress turns the indicator off for that time. */
  canSpin(on: boolean): void {
    allowed = on;
  },

  checkLock: (): string | undefined => held,

  /** Ends it whoever holds it: a sign-in always starts with a free screen. */
  forceReset(): void {
    held = undefined;
    allowed = true;
    spinner.spin(false);
  },

  /** Sets the shared progress bar, in the modal `progressModal`: how much is done, and of how much. */
  progressBar(on: boolean, value?: number, maximum?: number): void {
    if (on) progress.value = { value: value ?? progress.value.value, maximum: maximum ?? progress.value.maximum };
  },

  lockOrientation,
};
