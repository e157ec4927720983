import { events } from '#session/events';
import { UserFacingError } from '#session/userFacingError';

declare module '#session/events' {
  interface AppEvents {
    /** Something failed that no screen answers for: it belongs into the log. */
    failure: { label: string; error: unknown };
  }
}

/** Ends work whose result nobody waits for any more. It is no failure. */
export class CancelledError extends Error {}

export const DEVICE_FULL_TEXT =
  'This device is full. Please delete photos or apps that you do not need, then try again.';

export const isDeviceFull = (error: unknown) =>
  error instanceof Error && (error.cause === 'full' || error.name === 'QuotaExceededError');

const DAMAGED = 'Some data on this device is damaged. Please close the app and open it again: it repairs what it can.';

/** Why something was not done, in words for the user. */
export function describeError(error: unknown): string {
  if (isDeviceFull(error)) return DEVICE_FULL_TEXT;
  if (error instanceof Error && error.cause === 'damaged') return DAMAGED;
  return (error instanceof UserFacingError && error.message) || 'This could not be done. Please try again.';
}

/** Runs what the user has asked for; a failure is logged and he is told. The kit does it for every tap and page event. */
export async function attempt(label: string, work: () => unknown): Promise<void> {
  try {
    await work();
  } catch (error) {
    if (error instanceof CancelledError) return;
    events.emit('failure', { label, error });
    events.emit('notice', { title: 'Something went wrong', text: describeError(error) });
  }
}
