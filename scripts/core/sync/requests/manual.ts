import { spinner } from '#core/view/layers/spinner';
import { database, type TableName } from '#database/database';
import { parse } from '#database/map/parse';
import { syncTables } from '#database/map/syncTables';
import { file } from '#records/files/file';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { openSyncID, setManualSync } from '../engine/action';
import { results } from '../engine/results';
import { failureText } from '../engine/run';
import { readTables } from '../receiving/reply';
import { withItem } from '../sending/itemPhoto';
import { byWireName, hasKey } from '../sending/records';
import { type Login, wrapper } from '../wire/request';
import { send } from '../wire/send';
import { checkConnection } from './connection';
import { get, LOCK } from './get';
import { deviceDetails, userInit } from './header';

/** Rows by table; inventory lines stand under `Inventory`. */
export type SentTables = Record<string, readonly object[] | undefined>;

/** A row keeps its own mark; else one without the office's key is new to it. */
function marked(table: string, row: object): Record<string, unknown> {
  const { status, pk } = syncTables[table]!;
  const cells = row as Record<string, unknown>;
  // An inventory line may have the number of its line, of its item, or of both.
  const key = table === 'Inventory' ? `${pk},riid,rcid` : pk.split(',')[0]!;
  return { ...row, [status]: cells[status] || (hasKey(cells, key) ? 'M' : 'A') };
}

function messageOf(tables: SentTables): string {
  const known = Object.entries(tables).filter(([table, rows]) => database.canSync(table) && Array.isArray(rows));
  const records = known.map(([table, rows]) => [table, rows!.map((row) => marked(table, row))]);
  const { connectType, version, platform } = deviceDetails();
  const header = {
    User: current.user.payid,
    userInit: userInit(),
    syncID: openSyncID(),
    userDriven: 'Yes',
    connectType,
    version,
    platform,
  };
  return parse.create(Object.fromEntries(records), header);
}

/** Only a clear yes is one: a refusal, a list of errors or somebody else's page leaves the rows with the caller. */
export function isAccepted(text: string, hasFiles = false): boolean {
  if (text.trimStart().startsWith('TRUE')) return true;
  const reply = readTables(parse.map, text);
  const [error] = reply?.Tavu_Error ?? [];
  if (error) results.set({ errors: reply?.Tavu_Error as never, error: String(error.Error) });
  // A file that the office did not take is answered with an empty list of files.
  if (hasFiles && reply?.File?.length === 0) return false;
  return !!reply && !text.includes('Tavu_Error');
}

/** Sends rows at once, past the change log; with `login` while nobody is signed in. Answers whether the office took them. */
export async function sendManual(silent: boolean, tables: SentTables, login?: Login): Promise<boolean> {
  if (!(await checkConnection(silent))) return false;
  if (!silent) spinner.spin(true, 'Sending', LOCK);
  try {
    const reply = await send(messageOf(tables), wrapper({ process: 'setsync', ...login }));
    return isAccepted(reply, !!tables.File?.length);
  } catch (error) {
    database.logMessage(String(error));
    return false;
  } finally {
    if (!silent) spinner.spin(false, 'Sending', LOCK);
  }
}

const answer = (isSent: boolean): string => (isSent ? 'TRUE' : 'FALSE');

/**
 * New rows of a job go by way of the change log and get their keys: the log would send them as new once more, and after
 * an edit the office could not tell that it has them.
 */
async function sendNewRows(silent: boolean, rp: string): Promise<void> {
  const waiting = await database.q({
    table: 'Sync',
    fields: ['tableID'],
    conditions: [
      { name: 'sfk', op: 'key', val: rp },
      { name: 'sstatus', op: 'eq', val: 'A' },
      { name: 'stable', op: 'neq', val: 'File' },
    ],
    limit: 1,
  });
  if (!waiting.length) return;
  do {
    await setManualSync(true, true);
    if (!(await get({ silent, userDriven: true, rp }))) throw new Error('The new rows were not taken.');
  } while (results.getVRepeatSync());
}

/** Sends one whole job. */
export async function sendRemoval(silent: boolean, rp: string): Promise<boolean> {
  const read = (table: TableName, column = 'rpidnumber') =>
    database.q({ table, conditions: [{ name: column as never, op: 'key', val: rp }] });
  try {
    await sendNewRows(silent, rp);
    const [Removal, Custcon, Diary, Rating, items, File, Costsh, Costs] = await Promise.all([
      read('Removal', 'rnumber'),
      read('Custcon'),
      read('Diary'),
      read('Rating'),
      remcost.get({ rp: rp || '-', type: 'Furniture,Packing', autocreate: 'N' }),
      read('File'),
      read('Costsh'),
      read('Costs'),
    ]);
    database.logMessage(rp ? `Sending: ${rp}` : 'Sending...');
    const tables = { Removal, Custcon, Diary, Rating, ...byWireName('Remcost', items as never), File, Costsh, Costs };
    const isSent = await sendManual(silent, tables);
    database.logMessage(`Sync request received (${answer(isSent)})`);
    return isSent;
  } catch (error) {
    database.logMessage(`Sync request failed (${failureText(error)})`);
    return false;
  }
}

/** Sends one file: a stored one by its row id, or a ready row. A guid ties it to a message or a backup. */
export async function sendRemovalFile(
  silent: boolean,
  id?: number | string,
  guid = '',
  baseData: readonly object[] = [],
): Promise<boolean> {
  try {
    const [stored] = await file.getByTid(id);
    const row = stored ? await withItem(stored) : id ? undefined : baseData[0];
    if (!row) throw new Error('There is no such file.');
    database.logMessage('Sending File');
    const isSent = await sendManual(silent, { File: [{ ...row, ...(guid.length === 36 && { guid }) }] });
    database.logMessage(`File Sync request received (${answer(isSent)})`);
    return isSent;
  } catch (error) {
    database.logMessage(`File Sync request failed (${failureText(error)})`);
    return false;
  }
}
