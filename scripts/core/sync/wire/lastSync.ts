import { storage } from '#device/storage';
import { plainDates } from '#values/time/dates';

/** This date is stored until the device has downloaded the reference data for the first time. */
const NEVER = '01/01/70';

let downloadDate = '';

/**
 * Returns the day on which the device last downloaded all reference data, such as "27/12/26,00:00:00". With `newDate`,
 * changes the day first: "now" stands for today, and "reset" for never.
 */
export function lastSync(newDate?: string): string {
  if (newDate) {
    const datesByKeyword: Record<string, string> = { now: plainDates.toDefault(), reset: NEVER };
    downloadDate = datesByKeyword[newDate] ?? newDate;
    storage.set('lastSync', downloadDate);
  }
  return downloadDate && `${downloadDate},00:00:00`;
}

/** Call this when the app starts. */
export function loadLastSync(): void {
  downloadDate = storage.get('lastSync') ?? '';
  if (!downloadDate) lastSync('reset');
}

/** Whether the device has ever downloaded the reference data. Without the list of staff in it, nobody can sign in. */
export const hasReceivedCodes = (): boolean => !!downloadDate && downloadDate !== NEVER;
