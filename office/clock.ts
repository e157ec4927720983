let wall: DateConstructor | undefined;

/**
 * Moves the office to another moment, so that a week can be lived in a minute; without one, back to today. All that it does
 * has its time from `Date`.
 */
export function moveClock(to?: number): void {
  if (wall) globalThis.Date = wall;
  wall = to ? Date : undefined;
  if (!to) return;
  const ahead = to - Date.now();
  globalThis.Date = class extends Date {
    constructor(...time: unknown[]) {
      super(...((time.length ? time : [globalThis.Date.now()]) as [number]));
    }

    static override now = (): number => super.now() + ahead;
  } as DateConstructor;
}
