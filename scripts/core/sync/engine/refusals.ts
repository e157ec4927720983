import { DEVICE_FULL } from '#core/view/layers/attempt';
import { message } from '#core/view/layers/message';
import { HttpError } from '#device/http';
import { SqlError } from '#device/sql/sql';
import { RefusedError } from '../wire/web';
import { results } from './results';
import type { Run } from './run';

/*
 * What a request that came to nothing leaves for whoever asked: the office's words, or ours where it had none.
 * Timed runs fail in silence: they will try again.
 */

const OUT_OF_REACH = 'The office could not be reached. Your changes stay on this device. Please try again later.';
const STRANGER =
  'Something else answered in place of the office. If this Wi-Fi has a login page, please open it first. Your changes stay on this device.';

/** The service answers, but the office's own system behind it does not. */
const isCutOff = (reply: string): boolean => /^\s*error|no response received from the web service\./i.test(reply);

export function explainRefusal({ manual, isAwaited }: Run, reply: string, refusal: string): void {
  if (!isAwaited) return;
  const isTold = manual && isCutOff(reply);
  results.set({ error: isTold ? 'FALSE' : refusal || STRANGER });
  if (!isTold) return;
  void message.alert(
    'There was no response from Brantlow. The database may not be connecting with the web service correctly.',
    { title: 'No connection' },
  );
}

function wordsFor(error: unknown): string {
  if (error instanceof SqlError) return error.cause === 'full' ? DEVICE_FULL : '';
  const isOutOfReach = error instanceof RefusedError || (error instanceof HttpError && error.reason !== 'aborted');
  return isOutOfReach ? OUT_OF_REACH : '';
}

export function explainFailure({ isAwaited }: Run, error: unknown): void {
  if (!isAwaited) return;
  const isBroken = error instanceof RefusedError && error.status === 500;
  if (!isBroken) results.set({ error: wordsFor(error) });
  else {
    void message.alert(
      'There was an error in the server response. Please restart the app and try again in a few minutes. If the problem persists, please contact your system administrator. Error: %1',
      { params: error.message },
    );
  }
}
