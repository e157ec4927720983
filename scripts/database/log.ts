import { trackEvent } from '#session/telemetry';
import { plainDates } from '#values/time/dates';

let write: ((line: string) => void) | undefined;

export function logMessage(text: string): void {
  try {
    write?.(`[${plainDates.toLongTime()}] ${text}`);
  } catch {
    // A window that can't show its line must not end the work that the line is about.
  }
}

export function logError(text: string): void {
  const error = `ERROR: ${text}`;
  trackEvent({ event: '_createErrorLog', messsage: error });
  logMessage(error);
}

/** Only what describes the failure: rejected requests carry passwords and customers' data. */
function describe(error: unknown): string {
  if (typeof error !== 'object' || error === null) return JSON.stringify(error) ?? 'undefined';
  const { message, stack, status, statusText } = error as Record<string, unknown>;
  return JSON.stringify({ message, stack, status, statusText });
}

/** Ends a chain: `.catch(err('Job'))`. */
export const err =
  (label: string) =>
  (error: unknown): void => {
    logError(`Could not retrieve ${label}.\n${describe(error)}`);
  };

/** Receives every log line from now on; without an argument nobody does. */
export const setLogFunction = (to?: (line: string) => void): void => {
  write = to;
};
