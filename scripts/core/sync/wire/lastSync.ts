import { storage } from '#device/storage';
import { plainDates } from '#values/time/dates';

/** Is stored until the device has downloaded its codes for the first time. */
const NEVER = '01/01/70';

let downloadDate = '';

/**
 * Returns the date on which the device last downloaded all codes, such as "27/12/26,00:00:00", or an empty text if it
 * isn't known. With `change`, the date is set first: "now" means today, "reset" means never, and any other text is
 * stored as it is.
 */
export function lastSync(change?: string): string {
  if (change) {
    downloadDate = { now: plainDates.toDefault(), reset: NEVER }[change] ?? change;
    storage.set('lastSync', downloadDate);
  }
  return downloadDate && `${downloadDate},00:00:00`;
}

/** Reads the date of the last download when the app starts. */
export function loadLastSync(): void {
  downloadDate = storage.get('lastSync') ?? '';
  if (!downloadDate) lastSync('reset');
}

/** Whether the device has ever downloaded its codes. Without them, nobody can sign in. */
export const hasReceivedCodes = (): boolean => !!downloadDate && downloadDate !== NEVER;
