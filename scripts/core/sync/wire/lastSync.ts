import { storage } from '#device/storage';
import { plainDates } from '#values/time/dates';

const NEVER = '01/01/70';

let date = '';

/**
 * The day of the last full download of the codes, with a time behind it; "" when none is known.
 * "now" makes it today, "reset" makes it never, any other text is taken as it comes.
 */
export function lastSync(change?: string): string {
  if (change) {
    date = { now: plainDates.toDefault(), reset: NEVER }[change] ?? change;
    storage.set('lastSync', date);
  }
  return date && `${date},00:00:00`;
}

/** Reads the day at start-up. */
export function loadLastSync(): void {
  date = storage.get('lastSync') ?? '';
  if (!date) lastSync('reset');
}

/** Whether the device has ever received its codes. */
export const hasReceivedCodes = (): boolean => !!date && date !== NEVER;
