import { trackEvent } from '#session/telemetry';
import { plainDates } from '#values/time/dates';

let onLogLine: ((line: string) => void) | undefined;

/** Adds a line to the log, which a page can show while the app synchronises. */
export function logMessage(text: string): void {
  try {
    onLogLine?.(`[${plainDates.toLongTime()}] ${text}`);
  } catch {
    // An error in the log window must not stop the work that is being logged.
  }
}

export function logError(text: string): void {
  const error = `ERROR: ${text}`;
  trackEvent({ event: '_createErrorLog', messsage: error });
  logMessage(error);
}

/**
 * Returns an error as text. All other properties are left out, because they may contain passwords or customers' data.
 */
function describeError(error: unknown): string {
  if (typeof error !== 'object' || error === null) return JSON.stringify(error) ?? 'undefined';
  const { message, stack, status, statusText } = error as Record<string, unknown>;
  return JSON.stringify({ message, stack, status, statusText });
}

/** Returns a function that logs an error, for the end of a promise: `.catch(err('Job'))`. */
export const err =
  (label: string) =>
  (error: unknown): void => {
    logError(`Could not retrieve ${label}.\n${describeError(error)}`);
  };

/** Sets the function that receives every line of the log from now on. Without one, the lines are lost. */
export const setLogFunction = (onLine?: (line: string) => void): void => {
  onLogLine = onLine;
};
