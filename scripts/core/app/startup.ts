import { runDueTimers } from '#core/sync/sync';
import { DEVICE_FULL_TEXT } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { applyOrientationSetting } from '#core/view/shell/orientation';
import { database } from '#database/database';
import { lifecycle } from '#device/lifecycle';
import { type SqlCause, SqlError } from '#device/sql/sql';
import { getDeviceLanguage, translateLoginPage } from '#session/language/loginLanguage';
import { init, readPlatform } from './init';
import { watchForNewDay } from './newDay';
import { findFirstPage } from './startPage';

let onResume: (() => unknown) | undefined;

function resume(): void {
  const run = onResume;
  onResume = undefined;
  run?.();
}

const restart = (): void => location.reload();

/** What the user himself can put right: title and text. */
const obstacles: Partial<Record<SqlCause, [title: string, text: string]>> = {
  locked: ['Already Open', 'Tavu is already open in another window. Please close that window, then try again.'],
  absent: [
    'This Browser Keeps Nothing',
    'Your work could not be kept here. Please open Tavu in an up-to-date browser, in a window that is not private, and at an address that begins with https.',
  ],
  full: ['Device Full', DEVICE_FULL_TEXT],
};

let tellReady = () => {};
const ready = new Promise<void>((resolve) => {
  tellReady = resolve;
});

export const startup = {
  /** For who has to sign in, the login form shows before this has come: whatever needs data waits for it. */
  ready,

  /**
   * Opens the databases, restores the session and answers the address of the first page. Rejects without databases.
   * The session also needs the settings of this installation, which may come over a slow network.
   */
  async init(settings?: Promise<void>): Promise<string> {
    await Promise.all([database.open(), settings, readPlatform().catch(database.err('Global'))]);
    await init();
    lifecycle.onResume(resume);
    applyOrientationSetting();
    watchForNewDay();
    lifecycle.onResume(runDueTimers);
    tellReady();
    return findFirstPage();
  },

  /** Says why the app can't start, and closes it where the device lets an app do that. */
  async error(failure: unknown): Promise<void> {
    await getDeviceLanguage();
    const obstacle = failure instanceof SqlError ? obstacles[failure.cause] : undefined;
    if (obstacle) {
      const [title, text, button] = [...obstacle, 'Try again'].map(translateLoginPage) as [string, string, string];
      await message.alert(text, { title, button });
      return restart();
    }
    await message.alert('An error was encountered during startup. The application will now exit.', {
      title: 'Application Error',
    });
    if (!(await lifecycle.exit())) restart();
  },

  // Offered by name; the app itself has no caller.
  /** Keeps one operation for the next return to the app, in place of an earlier one. */
  setResume(run: () => unknown): void {
    onResume = run;
  },
};
