import { copyright } from '#core/view/shell/chrome';
import { applyStyle } from '#core/view/shell/shellStyle';
import { code } from '#records/codes/code';
import { loadLanguages } from '#records/codes/loadCodes';
import { getSetting, setSetting } from '#session/codes';
import { events } from '#session/events';

declare module '#session/events' {
  interface AppEvents {
    /** The user has changed a setting of their own. It has to be stored for their next login. */
    settingSaved: undefined;
  }
}

/** Call `setSetting` first. Rejects if the setting can't be stored. */
export async function saveSetting(name: string): Promise<void> {
  const { value, record } = getSetting(name);
  if (!record.tableID) return;
  await code.save({ tableID: record.tableID, cvalue: value });
  // The settings may have been loaded again in the meantime, with the old value.
  setSetting(name, value);
  events.emit('settingSaved');
}

export async function setStyle(): Promise<void> {
  applyStyle();
  await loadLanguages();
}

// The app doesn't use this function yet. Keep it and its name.
export function setCopyright(): void {
  for (const element of document.querySelectorAll('.copyright')) element.textContent = copyright();
}
