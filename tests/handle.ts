/*
 * Gives journeys and benches access to the modules of the running app. The build for tests has this file as
 * `handle.js`.
 */

import { code } from '#records/codes/code';
import * as codes from '#session/codes';

export { startup } from '#core/app/startup';
export { files } from '#core/media/files';
export { media } from '#core/media/media';
export { shrinkToJpeg } from '#core/media/photos/pictures';
export { print } from '#core/media/print';
export { signature } from '#core/media/signature';
export { navigate } from '#core/navigation/navigate';
export { syncWorker } from '#core/sync/requests/timers';
export { sync } from '#core/sync/sync';
export { barcode } from '#core/toolkit/barcode/barcode';
export { dynamicModal } from '#core/toolkit/editor/dynamicModal';
export { calc } from '#core/toolkit/keypad/calc';
export { dateSelect } from '#core/toolkit/keypad/dateSelect';
export { globalLookup } from '#core/toolkit/lookup/globalLookup';
export { user } from '#core/user/user';
export { showActionSheet } from '#core/view/dialogs/actionSheet';
export { message } from '#core/view/dialogs/message';
export { database } from '#database/database';
export { sql } from '#device/sql/sql';
export { storage } from '#device/storage';
export { writeBackup } from '#forms/tools/backup/backupText';
export { loadCodesAll } from '#records/codes/loadCodes';
export { setCurrentDiary, setCurrentRemoval } from '#records/diary/currentJob';
export { diary } from '#records/diary/diary';
export { remcost } from '#records/items/remcost';
export { removal } from '#records/jobs/removal';
export { chat } from '#records/messages/chat';
export { bb } from '#session/bb';
export { current } from '#session/current';
export * as bench from './bench/inPage';
export * as sampleReport from './support/sampleReport';

/** Also saves the setting, so that it survives when the codes are loaded again. */
export async function setSetting(name: string, value: string): Promise<void> {
  // The prefix matters: a bare `setSetting` would call this function itself, without end. The
  // value in the loaded codes changes first, so the running app can use it before anything has
  // been saved.
  codes.setSetting(name, value);
  // The record behind the setting is looked up by the same name. Its `tableID` tells the save
  // below which row to change.
  const { tableID } = codes.getSetting(name).record;
  // Without a `tableID` there is no row to change, so nothing is saved and the new value lives in
  // the loaded codes alone. A journey that needs such a setting to last must first give the office
  // a row for it, as the one through the menu entries does for "Mode".
  if (tableID) await code.save({ tableID, cvalue: value }, { bypass: true });
}
