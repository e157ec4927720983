import { CancelledError } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { trackEvent } from '#session/telemetry';

const ERROR_TEXT =
  'Please copy the error message displayed here and email it to your Brantlow support coordinator. Restart the app and try again in a few minutes. If the problem persists, please contact your system administrator.';

let isDialogOpen = false;

/** While the dialog is open, errors are only logged, because a page that can't be drawn may fail again and again. */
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

export function watchErrors(): void {
  addEventListener('error', reportError);
  addEventListener('unhandledrejection', (event) => {
    if (event.reason instanceof CancelledError) event.preventDefault();
    else database.err('Global')(event.reason);
  });
}
