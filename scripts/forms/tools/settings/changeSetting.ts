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

/** Settings are changed one after the other, because each change reads the theme that the last one has stored. */
const runInOrder = createQueue();

async function applySettings(): Promise<void> {
  user.storeUserCodes();
  await setStyle();
}

function getValuesOfTheme(settings: readonly ReferenceData[]): Record<string, string> {
  const themeSetting = settings.find(({ ccode: name }) => name === 'Theme');
  if (!themeSetting) return {};
  const { cvalue: chosenTheme, ckeyaction: defaultTheme, cjobtypes: palette } = themeSetting;
  return themeSettings(chosenTheme || defaultTheme, palette);
}

/** A new theme changes many colours. As long as a theme is on, the user can't change them. */
function findChangedSettings(settings: readonly ReferenceData[], tableID: number, newValue: string): ReferenceData[] {
  const editedSettings = settings.map((row) => (row.tableID === tableID ? { ...row, cvalue: newValue } : row));
  const valuesOfTheme = new Map(Object.entries(getValuesOfTheme(editedSettings)));
  return editedSettings
    .map((row) => ({ ...row, cvalue: valuesOfTheme.get(row.ccode) ?? row.cvalue }))
    .filter((row, index) => row.cvalue !== settings[index]?.cvalue);
}

/** Returns false if the current theme sets another value. */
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

const fetchSettings = ({ resetDefaults }: { resetDefaults: boolean }) =>
  sync.sendRequest({ loginSync: true, resetDefaults });

async function discardUnsentSettings(): Promise<boolean> {
  const settings = await code.get({ type: 'Setting' }, undefined, { fields: ['tableID'] });
  const conditions = [
    { name: 'stable', op: 'eq', val: 'Code' },
    { name: 'sid', op: 'in', val: settings.map(({ tableID }) => tableID) },
  ] as const;
  const unsentChanges = await database.q({ table: 'Sync', fields: ['tableID'], conditions });
  const deletedCount = await database.del('Sync', { tidList: unsentChanges.map(({ tableID }) => tableID) });
  return deletedCount > 0;
}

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
