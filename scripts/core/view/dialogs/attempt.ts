import { events } from '#session/events';
import { UserFacingError } from '#session/userFacingError';

declare module '#session/events' {
  interface AppEvents {
    /** Something has failed, and no page handles the error. It has to be logged. */
    failure: { label: string; error: unknown };
  }
}

/**
 * Ends work whose result nobody needs any more, such as when the user has left the page. It isn't logged as a failure.
 */
export class CancelledError extends Error {}

export const DEVICE_FULL_TEXT =
  'This device is full. Please delete photos or apps that you do not need, then try again.';

export const isDeviceFull = (error: unknown) =>
  error instanceof Error && (error.cause === 'full' || error.name === 'QuotaExceededError');

const DATABASE_DAMAGED_TEXT =
  'Some data on this device is damaged. Please close the app and open it again: it repairs what it can.';

/** Explains an error to the user. Only a `UserFacingError` has a message that is written for them. */
export function describeError(error: unknown): string {
  if (isDeviceFull(error)) return DEVICE_FULL_TEXT;
  if (error instanceof Error && error.cause === 'damaged') return DATABASE_DAMAGED_TEXT;
  return (error instanceof UserFacingError && error.message) || 'This could not be done. Please try again.';
}

/**
 * Runs what the user has asked for. If it fails, logs the error and tells the user. Commands, list rows, fields and
 * page events already do this by themselves. `label` names the work in the log.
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
