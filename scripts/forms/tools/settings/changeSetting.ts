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

/** Changes settings one after another, because each change reads the theme that the last one has stored. */
const runInOrder = createQueue();

async function applySettings(): Promise<void> {
  user.storeUserCodes();
  await setStyle();
}

/**
 * Returns the settings that differ after one of them was changed. A theme sets the colours, so a new theme changes many
 * of them. If the user changes a colour that the theme sets, it stays as it is.
 */
function findChangedSettings(settings: readonly Code[], tableID: number, newValue: string): Code[] {
  const editedSettings = settings.map((row) => (row.tableID === tableID ? { ...row, cvalue: newValue } : row));
  const theme = editedSettings.find(({ ccode }) => ccode === 'Theme');
  const valuesOfTheme = new Map(
    Object.entries(theme ? themeSettings(theme.cvalue || theme.ckeyaction, theme.cjobtypes) : {}),
  );
  return editedSettings
    .map((row) => ({ ...row, cvalue: valuesOfTheme.get(row.ccode) ?? row.cvalue }))
    .filter((row, index) => row.cvalue !== settings[index]?.cvalue);
}

/** Changes a setting of the user, and applies it at once. Returns false if the current theme sets another value. */
export const changeSetting = ({ tableID, ccode }: Pick<Code, 'tableID' | 'ccode'>, value: string): Promise<boolean> =>
  runInOrder(async () => {
    const settings = await code.get({ type: 'Setting' });
    const changedSettings = findChangedSettings(settings, tableID, value);
    if (changedSettings.length) {
      await code.save(changedSettings.map((row) => ({ tableID: row.tableID, cvalue: row.cvalue })));
      await loadCodesAll();
      await applySettings();
    }
    const newSetting = [...changedSettings, ...settings].find((row) => row.tableID === tableID);
    const isAccepted = newSetting?.cvalue === value;
    const details = `Modified to ${isPasswordSetting(ccode) ? '********' : value}`;
    if (isAccepted) void event.audit('Setting Modified', { brief: `Setting Modified: ${ccode}`, details });
    return isAccepted;
  });

const fetchSettings = (resetDefaults: boolean) => sync.sendRequest({ loginSync: true, resetDefaults });

/** Removes changed settings that were not sent from the change log. Returns whether there were any. */
async function discardUnsentSettings(): Promise<boolean> {
  const settings = await code.get({ type: 'Setting' }, undefined, { fields: ['tableID'] });
  const conditions = [
    { name: 'stable', op: 'eq', val: 'Code' },
    { name: 'sid', op: 'in', val: settings.map(({ tableID }) => tableID) },
  ] as const;
  const unsentChanges = await database.q({ table: 'Sync', fields: ['tableID'], conditions });
  return (await database.del('Sync', { tidList: unsentChanges.map(({ tableID }) => tableID) })) > 0;
}

/** Resets all settings of the user to the defaults of the office. */
export const resetSettings = (): Promise<SyncResult> =>
  runInOrder(async () => {
    const result = await fetchSettings(true);
    if (result.outcome !== 'done') return result;
    // Settings with unsent changes have kept their values, and the next synchronisation would send these to the office.
    // Discard the changes, and fetch the settings again.
    const finalResult = (await discardUnsentSettings()) ? await fetchSettings(false) : result;
    await applySettings();
    return finalResult;
  });
