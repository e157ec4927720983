import { type SyncResult, sync } from '#core/sync/sync';
import { setStyle } from '#core/user/settings';
import { user } from '#core/user/user';
import { database } from '#database/database';
import type { ReferenceData } from '#database/rows';
import { code } from '#records/codes/code';
import { loadCodesAll } from '#records/codes/loadCodes';
import { event } from '#records/messages/event';
import { createQueue } from '#values/queue';
import { isPasswordSetting } from './settingsList';
import { themeSettings } from './theme';

/** Changes settings one after another, because each change reads the theme that the last one has stored. */
const runInOrder = createQueue();

/** Stores the user's settings for their next login, and updates the look of the app. */
async function applySettings(): Promise<void> {
  user.storeUserCodes();
  await setStyle();
}

/** Returns the values that the selected theme sets, by the names of the settings. There are none without a theme. */
function getValuesOfTheme(settings: readonly ReferenceData[]): Record<string, string> {
  const themeSetting = settings.find(({ ccode: name }) => name === 'Theme');
  if (!themeSetting) return {};
  const { cvalue: chosenTheme, ckeyaction: defaultTheme, cjobtypes: palette } = themeSetting;
  return themeSettings(chosenTheme || defaultTheme, palette);
}

/**
 * Returns all settings that change when the user changes one of them. A theme sets many colours, so a new theme changes
 * all of these. As long as a theme is on, the user can't change its colours.
 */
function findChangedSettings(settings: readonly ReferenceData[], tableID: number, newValue: string): ReferenceData[] {
  const editedSettings = settings.map((row) => (row.tableID === tableID ? { ...row, cvalue: newValue } : row));
  const valuesOfTheme = new Map(Object.entries(getValuesOfTheme(editedSettings)));
  return editedSettings
    .map((row) => ({ ...row, cvalue: valuesOfTheme.get(row.ccode) ?? row.cvalue }))
    .filter((row, index) => row.cvalue !== settings[index]?.cvalue);
}

/**
 * Changes a setting of the user, and applies it immediately. Returns false if the current theme sets another value. The
 * settings are stored in the table of reference data, which `code` reads, and `loadCodesAll` loads into memory.
 */
export const changeSetting = (
  { tableID, ccode: name }: Pick<ReferenceData, 'tableID' | 'ccode'>,
  value: string,
): Promise<boolean> =>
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
    const details = `Modified to ${isPasswordSetting(name) ? '********' : value}`;
    if (isAccepted) void event.audit('Setting Modified', { brief: `Setting Modified: ${name}`, details });
    return isAccepted;
  });

/** Downloads the settings of the user. With `resetDefaults`, the server first resets them to the defaults. */
const fetchSettings = ({ resetDefaults }: { resetDefaults: boolean }) =>
  sync.sendRequest({ loginSync: true, resetDefaults });

/** Deletes changes of settings that were not sent to the server yet. Returns whether there were any. */
async function discardUnsentSettings(): Promise<boolean> {
  const settings = await code.get({ type: 'Setting' }, undefined, { fields: ['tableID'] });
  // Find the changes of these settings in the change log (the table `Sync`).
  const conditions = [
    { name: 'stable', op: 'eq', val: 'Code' }, // the table of the changed row
    { name: 'sid', op: 'in', val: settings.map(({ tableID }) => tableID) }, // the row ID of the changed row
  ] as const;
  const unsentChanges = await database.q({ table: 'Sync', fields: ['tableID'], conditions });
  // `tidList` are the row IDs of the entries to delete.
  const deletedCount = await database.del('Sync', { tidList: unsentChanges.map(({ tableID }) => tableID) });
  return deletedCount > 0;
}

/** Resets all settings of the user to the defaults of the office, which the server sends. */
export const resetSettings = (): Promise<SyncResult> =>
  runInOrder(async () => {
    const result = await fetchSettings({ resetDefaults: true });
    if (result.outcome !== 'done') return result;
    // Settings with unsent changes have kept their values, and the next synchronisation would send these to the server.
    // So discard the changes, and download the settings again.
    const hadUnsentSettings = await discardUnsentSettings();
    const finalResult = hadUnsentSettings ? await fetchSettings({ resetDefaults: false }) : result;
    await applySettings();
    return finalResult;
  });
