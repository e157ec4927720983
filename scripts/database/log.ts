import { events } from '#session/events';
import { trackEvent } from '#session/telemetry';
import { dates } from '#values/time/dates';

declare module '#session/events' {
  interface AppEvents {
    /** The office answered with an error text that the user should read. */
    officeError: { text: string };
  }
}

let write: ((line: string) => void) | undefined;

export function logMessage(text: string): void {
  try {
    write?.(`[${dates.toLongTime()}] ${text}`);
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

/** Tells of the error that an answer of the office holds, and hands the answer on. */
export function handleReturn<R extends { error?: string }>(response: R): R {
  if (response.error) {
    logError(response.error);
    events.emit('officeError', { text: response.error });
  }
  return response;
}
