/** The real `Date` while the clock is moved, otherwise `undefined`. */
let originalDate: DateConstructor | undefined;

/**
 * Moves the clock of the office, so that a test can simulate a week in a minute. From then on, the clock runs at its
 * normal speed. Without a time, the office has the real time again.
 *
 * Everything in the office gets the time from `Date`, so this replaces the global `Date` by one with an offset.
 */
export function moveClock(time?: number): void {
  if (originalDate) globalThis.Date = originalDate;
  originalDate = time ? Date : undefined;
  if (!time) return;
  const offset = time - Date.now();
  globalThis.Date = class extends Date {
    constructor(...args: unknown[]) {
      super(...((args.length ? args : [globalThis.Date.now()]) as [number]));
    }

    static override now = (): number => super.now() + offset;
  } as DateConstructor;
}
