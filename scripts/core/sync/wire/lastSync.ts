import { storage } from '#device/storage';
import { plainDates } from '#values/time/dates';

/** This date is stored until the device has downloaded the reference data for the first time. */
const NEVER = '01/01/70';

let downloadDate = '';

/**
 * Returns the date on which the device last downloaded the complete reference data (settings, staff, catalogue and so
 * on), such as "27/12/26,00:00:00". Returns an empty text if the date isn't known.
 *
 * With `newDate`, changes the date first: "now" stands for today, "reset" for never, and any other text is stored as it
 * is.
 */
export function lastSync(newDate?: string): string {
  if (newDate) {
    const datesByKeyword: Record<string, string> = { now: plainDates.toDefault(), reset: NEVER };
    downloadDate = datesByKeyword[newDate] ?? newDate;
    storage.set('lastSync', downloadDate);
  }
  return downloadDate && `${downloadDate},00:00:00`;
}

/** Reads the date of the last download when the app starts. */
export function loadLastSync(): void {
  downloadDate = storage.get('lastSync') ?? '';
  if (!downloadDate) lastSync('reset');
}

/** Whether the device has ever downloaded the reference data. Without the list of staff in it, nobody can sign in. */
export const hasReceivedCodes = (): boolean => !!downloadDate && downloadDate !== NEVER;
