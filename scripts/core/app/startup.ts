import { database } from '../../database/database';
import { lifecycle } from '../../device/lifecycle';
import { SqlError } from '../../device/sql/sql';
import { message } from '../view/message';
import { followOrientation } from '../view/orientation';
import { init } from './init';
import { firstPage } from './startPage';

let onResume: (() => unknown) | undefined;

function resume(): void {
  const run = onResume;
  onResume = undefined;
  run?.();
}

const restart = (): void => location.reload();

export const startup = {
  /**
   * Opens the databases, restores the session and answers the address of the first page. Rejects without databases.
   * The session also needs the settings of this installation, which may come over a slow network.
   */
  async init(settings?: Promise<void>): Promise<string> {
    await Promise.all([database.open(), settings]);
    await init();
    lifecycle.onResume(resume);
    followOrientation();
    return firstPage();
  },

  /** Says why the app can't start, and closes it where the device lets an app do that. */
  async error(failure: unknown): Promise<void> {
    if (failure instanceof SqlError && failure.cause === 'locked') {
      await message.alert('Tavu is already open in another window. Please close that window, then try again.', {
        title: 'Already Open',
        button: 'Try again',
      });
      return restart();
    }
    await message.alert('An error was encountered during startup. The application will now exit.', {
      title: 'Application Error',
    });
    if (!(await lifecycle.exit())) restart();
  },

  /** Keeps one operation for the next return to the app, in place of an earlier one. */
  setResume(run: () => unknown): void {
    onResume = run;
  },
};
