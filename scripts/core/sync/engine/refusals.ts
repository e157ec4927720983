import { DEVICE_FULL_TEXT } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { HttpError } from '#device/http';
import { SqlError } from '#device/sql/sql';
import type { SyncRun } from '../run/run';
import { parseRefusal } from '../run/syncResult';
import { parseReplyStatus } from '../wire/replyStatus';
import { HttpStatusError } from '../wire/web';

/*
 * Finds out why a request has failed. The reason becomes a part of the run's result: the office's text, or one of the
 * app if the office gave none. If nobody waits for the run, the user isn't told, because the next run will try again.
 */

export const SERVER_UNREACHABLE_TEXT = 'The office could not be reached. Please try again later.';
export const FOREIGN_REPLY_TEXT =
  'Something else answered in place of the office. If this Wi-Fi has a login page, please open it first.';
const DATABASE_UNREACHABLE_TEXT =
  'There was no response from Brantlow. The database may not be connecting with the web service correctly.';
/** For a file that the office has refused without a reason: it then replies with an empty list of files. */
export const FILE_REFUSED_TEXT = 'The office did not take the file.';

/** Whether the web service has replied, but couldn't reach the office's database. */
const isDatabaseUnreachable = (reply: string): boolean =>
  parseReplyStatus(reply).keyword === 'ERROR' || /no response received from the web service\./i.test(reply);

/**
 * Records why a reply wasn't a success. `refusal` is the text with which the office has refused the request. It is
 * empty if the reply doesn't come from the office, but for example from the login page of a hotel's Wi-Fi.
 */
export function recordRefusal({ mode, isAwaited, syncResult }: SyncRun, reply: string, refusal: string): void {
  if (!isDatabaseUnreachable(reply))
    Object.assign(syncResult, refusal ? parseRefusal(refusal) : { reason: FOREIGN_REPLY_TEXT });
  else if (mode && isAwaited) void message.alert(DATABASE_UNREACHABLE_TEXT, { title: 'No connection' });
  else syncResult.reason = DATABASE_UNREACHABLE_TEXT;
}

/** Whether there was no reply at all. A request that the app has cancelled doesn't count. */
const isWithoutReply = (error: unknown): boolean => error instanceof HttpError && error.reason !== 'aborted';

/**
 * Returns the text that tells the user why a request has failed, or an empty text if there is nothing that would help
 * them.
 */
export function describeSyncError(error: unknown): string {
  if (error instanceof SqlError) return error.cause === 'full' ? DEVICE_FULL_TEXT : '';
  return error instanceof HttpStatusError || isWithoutReply(error) ? SERVER_UNREACHABLE_TEXT : '';
}

/**
 * Records the error with which a run has failed. If the server itself has crashed (status 500), the user reads an
 * alert.
 */
export function recordFailure({ isAwaited, syncResult }: SyncRun, error: unknown): void {
  const hasServerCrashed = error instanceof HttpStatusError && error.status === 500;
  const reason = hasServerCrashed ? '' : describeSyncError(error);
  // "unanswered", because the office may have done what was requested before the error.
  Object.assign(syncResult, { outcome: 'unanswered', reason, isServerUnreachable: isWithoutReply(error) });
  if (!hasServerCrashed || !isAwaited) return;
  void message.alert(
    'There was an error in the server response. Please restart the app and try again in a few minutes. If the problem persists, please contact your system administrator. Error: %1',
    { params: error.message },
  );
}
