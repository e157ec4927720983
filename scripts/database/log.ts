import { trackEvent } from '#session/telemetry';
import { plainDates } from '#values/time/dates';

let onLogLine: ((line: string) => void) | undefined;

/** The line is lost unless a dialog shows the log at this moment (`setLogFunction`). */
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

/** Leaves out all other properties, because they may contain passwords or customers' data. */
function describeError(error: unknown): string {
  if (typeof error !== 'object' || error === null) return JSON.stringify(error) ?? 'undefined';
  const { message, stack, status, statusText } = error as Record<string, unknown>;
  return JSON.stringify({ message, stack, status, statusText });
}

/** For the end of a promise: `.catch(err('Job'))`. */
export const err =
  (label: string) =>
  (error: unknown): void => {
    logError(`Could not retrieve ${label}.\n${describeError(error)}`);
  };

export const setLogFunction = (onLine?: (line: string) => void): void => {
  onLogLine = onLine;
};
