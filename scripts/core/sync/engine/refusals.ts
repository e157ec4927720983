import { DEVICE_FULL_TEXT } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { HttpError } from '#device/http';
import { SqlError } from '#device/sql/sql';
import type { SyncRun } from '../run/run';
import { parseRefusal } from '../run/syncResult';
import { parseReplyStatus } from '../wire/replyStatus';
import { StatusError } from '../wire/web';

/*
 * What a request that came to nothing answers to whoever asked: the office's words, or ours where it had none.
 * Timed runs fail in silence: they will try again.
 */

export const OFFICE_UNREACHABLE_TEXT = 'The office could not be reached. Please try again later.';
export const NOT_FROM_OFFICE_TEXT =
  'Something else answered in place of the office. If this Wi-Fi has a login page, please open it first.';
const CUT_OFF =
  'There was no response from Brantlow. The database may not be connecting with the web service correctly.';
/** A file that the office did not take is answered with an empty list of files. */
export const FILE_REFUSED_TEXT = 'The office did not take the file.';

/** The service answers, but the office's own system behind it does not. */
const isCutOff = (reply: string): boolean =>
  parseReplyStatus(reply).keyword === 'ERROR' || /no response received from the web service\./i.test(reply);

export function recordRefusal({ mode, isAwaited, syncResult }: SyncRun, reply: string, refusal: string): void {
  if (!isCutOff(reply)) Object.assign(syncResult, refusal ? parseRefusal(refusal) : { reason: NOT_FROM_OFFICE_TEXT });
  else if (mode && isAwaited) void message.alert(CUT_OFF, { title: 'No connection' });
  else syncResult.reason = CUT_OFF;
}

const isUnreached = (error: unknown): boolean => error instanceof HttpError && error.reason !== 'aborted';

export function describeSyncError(error: unknown): string {
  if (error instanceof SqlError) return error.cause === 'full' ? DEVICE_FULL_TEXT : '';
  return error instanceof StatusError || isUnreached(error) ? OFFICE_UNREACHABLE_TEXT : '';
}

export function recordFailure({ isAwaited, syncResult }: SyncRun, error: unknown): void {
  const isBroken = error instanceof StatusError && error.status === 500;
  const reason = isBroken ? '' : describeSyncError(error);
  // What went before may have been done.
  Object.assign(syncResult, { outcome: 'unanswered', reason, isOfficeUnreachable: isUnreached(error) });
  if (!isBroken || !isAwaited) return;
  void message.alert(
    'There was an error in the server response. Please restart the app and try again in a few minutes. If the problem persists, please contact your system administrator. Error: %1',
    { params: error.message },
  );
}
