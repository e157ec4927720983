import { CancelledError } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { trackEvent } from '#session/telemetry';

/** The text of the dialog that shows an uncaught error. */
const ERROR_TEXT =
  'Please copy the error message displayed here and email it to your Brantlow support coordinator. Restart the app and try again in a few minutes. If the problem persists, please contact your system administrator.';

let isDialogOpen = false;

/**
 * Shows an uncaught error in a dialog, from which the user can copy the text and send it to the support. While the
 * dialog is open, further errors are only logged, because a page that can't be drawn may fail again and again.
 */
async function reportError({ error, message: text, filename, lineno, colno }: ErrorEvent): Promise<void> {
  // The browser also reports harmless warnings in this way. They have no error object.
  if (!error) return;
  const errorDetails = `${text}\n${filename} ${lineno}:${colno}`;
  trackEvent({ event: 'window.onerror', stackTrace: errorDetails });
  if (isDialogOpen) return;
  isDialogOpen = true;
  await message.prompt(ERROR_TEXT, {
    title: 'Oops! An unrecoverable error may have occured.',
    field: errorDetails,
    buttons: ['OK'],
  });
  isDialogOpen = false;
}

/** From now on, shows or logs all errors that the code doesn't catch. The app continues to run. */
export function watchErrors(): void {
  addEventListener('error', reportError);
  addEventListener('unhandledrejection', (event) => {
    if (event.reason instanceof CancelledError) event.preventDefault();
    else database.err('Global')(event.reason);
  });
}
