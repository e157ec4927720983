import { DEVICE_FULL_TEXT } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { HttpError } from '#device/http';
import { SqlError } from '#device/sql/sql';
import type { SyncRun } from '../run/run';
import { parseRefusal } from '../run/syncResult';
import { parseReplyStatus } from '../wire/replyStatus';
import { HttpStatusError } from '../wire/web';

/*
 * Finds out why a request has failed. The reason becomes a part of the sync run's result: the text of the server, or a
 * text of the app if the server has given none. If no caller waits for the result, no message is shown, because the
 * next run will try again.
 */

export const SERVER_UNREACHABLE_TEXT = 'The office could not be reached. Please try again later.';
/** For a reply that doesn't come from the server, but for example from the login page of a Wi-Fi. */
export const REPLY_NOT_FROM_SERVER_TEXT =
  'Something else answered in place of the office. If this Wi-Fi has a login page, please open it first.';
const DATABASE_UNREACHABLE_TEXT =
  'There was no response from Brantlow. The database may not be connecting with the web service correctly.';
/** For a file that the server has refused without a reason. The server then replies with an empty list of files. */
export const FILE_REFUSED_TEXT = 'The office did not take the file.';

/** Whether the server has replied, but couldn't reach its database. */
const isDatabaseUnreachable = (reply: string): boolean =>
  parseReplyStatus(reply).keyword === 'ERROR' || /no response received from the web service\./i.test(reply);

/** Stands in place of a refusal if a reply doesn't come from the server. See `ReplyInChunks.result`. */
export const NOT_FROM_SERVER = '';

/**
 * Notes in the result of a sync run why the server's reply wasn't a success. If the server couldn't reach its database,
 * and the user is waiting for a run that they have started themselves, they get an alert instead.
 *
 * `refusal` is the text with which the server has refused the request. It is `NOT_FROM_SERVER` if something else has
 * replied, for example the login page of a hotel's Wi-Fi.
 */
export function recordRefusal(run: SyncRun, reply: string, refusal: string): void {
  const { userRequestMode, hasWaitingCaller, syncResult } = run;
  if (!isDatabaseUnreachable(reply)) {
    const isFromServer = refusal !== NOT_FROM_SERVER;
    Object.assign(syncResult, isFromServer ? parseRefusal(refusal) : { reason: REPLY_NOT_FROM_SERVER_TEXT });
    return;
  }
  const isUserWaiting = !!userRequestMode && hasWaitingCaller;
  if (isUserWaiting) void message.alert(DATABASE_UNREACHABLE_TEXT, { title: 'No connection' });
  else syncResult.reason = DATABASE_UNREACHABLE_TEXT;
}

/** Whether there was no reply at all. A request that the app has cancelled doesn't count. */
const isWithoutReply = (error: unknown): boolean => error instanceof HttpError && error.reason !== 'aborted';

/**
 * Returns the text that tells the user why a request has failed, or an empty text if no explanation would help them.
 */
export function describeSyncError(error: unknown): string {
  if (error instanceof SqlError) return error.cause === 'full' ? DEVICE_FULL_TEXT : '';
  return error instanceof HttpStatusError || isWithoutReply(error) ? SERVER_UNREACHABLE_TEXT : '';
}

/**
 * Notes in the result of a sync run why the run has failed. If the server itself has crashed (status 500), the result
 * gets no reason. Instead, an alert is shown, but only if a caller waits for the result of the run.
 */
export function recordFailure({ hasWaitingCaller, syncResult }: SyncRun, error: unknown): void {
  const hasServerCrashed = error instanceof HttpStatusError && error.status === 500;
  const reason = hasServerCrashed ? '' : describeSyncError(error);
  // "unanswered" means that the server may have stored the changes in spite of the error.
  Object.assign(syncResult, { outcome: 'unanswered', reason, isServerUnreachable: isWithoutReply(error) });
  if (!hasServerCrashed || !hasWaitingCaller) return;
  void message.alert(
    'There was an error in the server response. Please restart the app and try again in a few minutes. If the problem persists, please contact your system administrator. Error: %1',
    { params: error.message },
  );
}
