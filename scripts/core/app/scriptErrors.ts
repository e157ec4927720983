import { CancelledError } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { trackEvent } from '#session/telemetry';

const TEXT =
  'Please copy the error message displayed here and email it to your Brantlow support coordinator. Restart the app and try again in a few minutes. If the problem persists, please contact your system administrator.';

let isAsking = false;

/** One window for a whole series: a page that fails while it draws may fail again with every drawing. */
async function report({ error, message: text, filename, lineno, colno }: ErrorEvent): Promise<void> {
  // The browser's own remarks come the same way, without an error.
  if (!error) return;
  const field = `${text}\n${filename} ${lineno}:${colno}`;
  trackEvent({ event: 'window.onerror', stackTrace: field });
  if (isAsking) return;
  isAsking = true;
  await message.prompt(TEXT, { title: 'Oops! An unrecoverable error may have occured.', field, buttons: ['OK'] });
  isAsking = false;
}

/** Shows the user what nobody has caught, in words that he can pass on; the app goes on. */
export function watchErrors(): void {
  addEventListener('error', report);
  addEventListener('unhandledrejection', (event) => {
    if (event.reason instanceof CancelledError) event.preventDefault();
    else database.err('Global')(event.reason);
  });
}
