import { events } from '#session/events';
import { UserFacingError } from '#session/userFacingError';

declare module '#session/events' {
  interface AppEvents {
    /** No page handles this error, so the listener has to log it. */
    failure: { label: string; error: unknown };
  }
}

/**
 * Throw this to end work whose result is no longer needed, for example because the user has left the page. `attempt`
 * neither logs this error nor shows it to the user.
 */
export class CancelledError extends Error {}

export const DEVICE_FULL_TEXT =
  'This device is full. Please delete photos or apps that you do not need, then try again.';

/** The errors of the database have a `cause`, such as "full" or "damaged". */
export const isDeviceFull = (error: unknown) =>
  error instanceof Error && (error.cause === 'full' || error.name === 'QuotaExceededError');

const DATABASE_DAMAGED_TEXT =
  'Some data on this device is damaged. Please close the app and open it again: it repairs what it can.';

/** Only a `UserFacingError` has a message that is written for the user. */
export function describeError(error: unknown): string {
  if (isDeviceFull(error)) return DEVICE_FULL_TEXT;
  if (error instanceof Error && error.cause === 'damaged') return DATABASE_DAMAGED_TEXT;
  return (error instanceof UserFacingError && error.message) || 'This could not be done. Please try again.';
}

/**
 * For work that the user has asked for. If it fails, the error is logged under the `label` and shown to the user.
 * Commands, list rows, fields and page events already use this function.
 */
export async function attempt(label: string, work: () => unknown): Promise<void> {
  try {
    await work();
  } catch (error) {
    if (error instanceof CancelledError) return;
    events.emit('failure', { label, error });
    events.emit('notice', { title: 'Something went wrong', text: describeError(error) });
  }
}
