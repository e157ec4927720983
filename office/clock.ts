let originalDate: DateConstructor | undefined;

/**
 * Lets a test simulate a week in a minute. The clock then runs on at its normal speed. Without a time, the office has
 * the real time again.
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
