/*
 * Runs the app's sync engine and database against a practice office, and returns the office's
 * methods together with helpers that act as the device's user. `startDevice` loads the codes
 * first, because `login` looks up its user in them. `config`, `current` and `database` are shared
 * objects of their modules, so a second device in the same process would share them.
 */
import { cipher, passphrase } from '../scripts/core/session/cipher';
import { config } from '../scripts/core/session/config';
import { current, setCurrentDefaults } from '../scripts/core/session/current';
import { installation } from '../scripts/core/session/installation';
import { type SyncRequest, sync } from '../scripts/core/sync/sync';
import { findStaff } from '../scripts/core/user/session';
import { database } from '../scripts/database/database';
import { code } from '../scripts/database/records/code';
import type { Cells } from './company/table';
import type { Mischief } from './misbehave';
import { openOffice } from './visitingDevice';

/** The app's own engine and database, with a practice office that can be told to go wrong. */
export async function startDevice() {
  const office = await openOffice();
  config.serviceUrl = office.base;
  await installation.setUp('lantern');
  await database.open();
  // Nobody is logged in yet, so this request brings its own name and password. A failure stops the
  // start with the app's own error message.
  if (!(await sync.get({ ...sync.wrapper('Codes'), username: 'JS', password: 'practice', silent: true })))
    throw new Error(sync.getErrorMessage());

  return {
    ...office,
    misbehave: (mischief: Mischief) => office.post('misbehave', mischief),
    edit: (table: string, rows: Cells | Cells[]) => office.post(`${table}.json`, rows),

    async login(name: string) {
      await database.openUser(name);
      current.user = findStaff(await code.getUserList(), name)!;
      current.sync = { username: name, password: cipher.enc('practice'), salt: passphrase() };
    },
    logout: () => setCurrentDefaults(),

    /** What the sync screen asks for when its user presses "Send". */
    async send(more: SyncRequest = {}) {
      // Manual sync is set before the request starts. `more` is spread last in the next line, so a
      // test can override `silent` and `userDriven`.
      await sync.setManualSync(true, true);
      return sync.get({ silent: true, userDriven: true, ...more });
    },

    /** What waits to be sent, events apart. */
    pending: () => database.q({ table: 'Sync', conditions: [{ name: 'stable', op: 'neq', val: 'Event' }] }),
  };
}

export type TestDevice = Awaited<ReturnType<typeof startDevice>>;
