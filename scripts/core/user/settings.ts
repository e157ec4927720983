import { copyright } from '#core/view/shell/chrome';
import { applyStyle } from '#core/view/shell/shellStyle';
import { code } from '#records/codes/code';
import { loadLanguages } from '#records/codes/loadCodes';
import { getSetting, setSetting } from '#session/codes';
import { events } from '#session/events';

declare module '#session/events' {
  interface AppEvents {
    /** The user has a new setting of his own: his codes are kept for his next login. */
    settingSaved: undefined;
  }
}

/** Stores the value that `setSetting` gave; rejects when it could not be written. */
export async function saveSetting(name: string): Promise<void> {
  const { value, record } = getSetting(name);
  if (!record.tableID) return;
  await code.save({ tableID: record.tableID, cvalue: value });
  // The codes may have been read anew meanwhile.
  setSetting(name, value);
  events.emit('settingSaved');
}

/** Draws the app in the user's colours and language. */
export async function setStyle(): Promise<void> {
  applyStyle();
  await loadLanguages();
}

// Offered by name; the app itself has no caller.
/** Writes the maker's line into every page that has a place for it. */
export function setCopyright(): void {
  for (const element of document.querySelectorAll('.copyright')) element.textContent = copyright();
}
