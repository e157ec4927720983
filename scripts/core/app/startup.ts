import { runDueTimers } from '#core/sync/sync';
import { DEVICE_FULL_TEXT } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { applyOrientationSetting } from '#core/view/shell/orientation';
import { database } from '#database/database';
import { lifecycle } from '#device/lifecycle';
import { type SqlCause, SqlError } from '#device/sql/sql';
import { getDeviceLanguage, translateLoginPage } from '#session/language/loginLanguage';
import { initSession, readPlatform } from './init';
import { watchForNewDay } from './newDay';
import { findFirstPage } from './startPage';

let resumeCallback: (() => unknown) | undefined;

function runResumeCallback(): void {
  const callback = resumeCallback;
  resumeCallback = undefined;
  callback?.();
}

const restart = (): void => location.reload();

const solvableErrors: Partial<Record<SqlCause, [title: string, text: string]>> = {
  locked: ['Already Open', 'Tavu is already open in another window. Please close that window, then try again.'],
  absent: [
    'This Browser Keeps Nothing',
    'Your work could not be kept here. Please open Tavu in an up-to-date browser, in a window that is not private, and at an address that begins with https.',
  ],
  full: ['Device Full', DEVICE_FULL_TEXT],
};

let setReady = () => {};
const ready = new Promise<void>((resolve) => {
  setReady = resolve;
});

export const startup = {
  /**
   * Resolves when the databases are open and the session is restored. The login page is shown before, so it has to wait
   * for this before it reads any data.
   */
  ready,

  /**
   * Returns the address of the first page. Rejects if the databases can't be opened. `settings` resolves when the
   * settings of this installation are loaded. The session needs them.
   */
  async init(settings?: Promise<void>): Promise<string> {
    await Promise.all([database.open(), settings, readPlatform().catch(database.err('Global'))]);
    await initSession();
    lifecycle.onResume(runResumeCallback);
    applyOrientationSetting();
    watchForNewDay();
    lifecycle.onResume(runDueTimers);
    setReady();
    return findFirstPage();
  },

  async error(failure: unknown): Promise<void> {
    await getDeviceLanguage();
    const solvableError = failure instanceof SqlError ? solvableErrors[failure.cause] : undefined;
    if (solvableError) {
      const [title, text, button] = [...solvableError, 'Try again'].map(translateLoginPage) as [string, string, string];
      await message.alert(text, { title, button });
      return restart();
    }
    await message.alert('An error was encountered during startup. The application will now exit.', {
      title: 'Application Error',
    });
    if (!(await lifecycle.exit())) restart();
  },

  // The app doesn't use this function yet. Keep it and its name.
  /** The callback is called once, when the user returns to the app. */
  setResume(callback: () => unknown): void {
    resumeCallback = callback;
  },
};
