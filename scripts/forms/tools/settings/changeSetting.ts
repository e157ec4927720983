import { type SyncResult, sync } from '#core/sync/sync';
import { setStyle } from '#core/user/settings';
import { user } from '#core/user/user';
import { database } from '#database/database';
import type { Code } from '#database/rows';
import { code } from '#records/codes/code';
import { loadCodesAll } from '#records/codes/loadCodes';
import { event } from '#records/messages/event';
import { createQueue } from '#values/queue';
import { isPasswordSetting } from './settingsList';
import { themeSettings } from './theme';

/** Each change works out the theme from what the one before has stored. */
const inTurn = createQueue();

async function takeEffect(): Promise<void> {
  user.storeUserCodes();
  await setStyle();
}

/** The setting, and those that the theme in effect decides otherwise than they stand. */
function changedRows(all: readonly Code[], tableID: number, cvalue: string): Code[] {
  const chosen = all.map((row) => (row.tableID === tableID ? { ...row, cvalue } : row));
  const theme = chosen.find(({ ccode }) => ccode === 'Theme');
  const decided = new Map(
    Object.entries(theme ? themeSettings(theme.cvalue || theme.ckeyaction, theme.cjobtypes) : {}),
  );
  return chosen
    .map((row) => ({ ...row, cvalue: decided.get(row.ccode) ?? row.cvalue }))
    .filter((row, place) => row.cvalue !== all[place]?.cvalue);
}

/** Stores a value for this user and the office, and has the app follow it. Answers false when the theme overrules it. */
export const changeSetting = ({ tableID, ccode }: Pick<Code, 'tableID' | 'ccode'>, value: string): Promise<boolean> =>
  inTurn(async () => {
    const all = await code.get({ type: 'Setting' });
    const rows = changedRows(all, tableID, value);
    if (rows.length) {
      await code.save(rows.map((row) => ({ tableID: row.tableID, cvalue: row.cvalue })));
      await loadCodesAll();
      await takeEffect();
    }
    const isTaken = [...rows, ...all].find((row) => row.tableID === tableID)?.cvalue === value;
    const details = `Modified to ${isPasswordSetting(ccode) ? '********' : value}`;
    if (isTaken) void event.audit('Setting Modified', { brief: `Setting Modified: ${ccode}`, details });
    return isTaken;
  });

const receive = (resetDefaults: boolean) => sync.sendRequest({ loginSync: true, resetDefaults });

/** Answers whether there were any. */
async function dropUnsent(): Promise<boolean> {
  const val = (await code.get({ type: 'Setting' }, undefined, { fields: ['tableID'] })).map(({ tableID }) => tableID);
  const conditions = [
    { name: 'stable', op: 'eq', val: 'Code' },
    { name: 'sid', op: 'in', val },
  ] as const;
  const unsent = await database.q({ table: 'Sync', fields: ['tableID'], conditions });
  return (await database.del('Sync', { tidList: unsent.map(({ tableID }) => tableID) })) > 0;
}

/** Has the office put all of the user's settings back. */
export const resetSettings = (): Promise<SyncResult> =>
  inTurn(async () => {
    const answer = await receive(true);
    if (answer.outcome !== 'done') return answer;
    // Unsent values have withstood the office's, and would undo the reset with the next sync.
    const after = (await dropUnsent()) ? await receive(false) : answer;
    await takeEffect();
    return after;
  });
