import { cancelRuns } from '#core/sync/engine/queue';
import { database } from '#database/database';
import { storage } from '#device/storage';
import { file } from '#records/files/file';
import { getUser, getUserCodes, setUserCodes } from '#session/access/userData';
import { blankUser } from '#session/current';
import { restoreSession } from './restoreSession';
import {
  applyUserSettings,
  endSession,
  enqueueSessionChange,
  refreshStyleAndJobCount,
  setSessionUser,
} from './session';

/** Without the user's password, nothing is sent in their name. */
async function save(username: string): Promise<void> {
  for (const key of ['loginUsername', 'loginVehicle', 'loginRemember']) storage.remove(key);
  await enqueueSessionChange(async () => {
    await applyUserSettings(username);
    await setSessionUser(username, '', '');
    await refreshStyleAndJobCount();
  });
}

/** Deletes all data on the device except the company's logos. */
async function forceLogoutDelete(): Promise<void> {
  const logos = await file.getLogos();
  // Otherwise, a reply that is still on its way would be stored after the deletion.
  cancelRuns();
  await database.deleteData(true); // even if the office allows that data stays on the device
  const newRows = logos.map((logo) => ({ ...logo, tableID: undefined }));
  // With `bypass`, the logos aren't written into the change log, so they aren't sent.
  if (newRows.length) await database.save('File', newRows, { bypass: true });
  await enqueueSessionChange(endSession);
}

/** The app doesn't use these functions yet. Keep them and their names. */
export const externalApi = {
  load: (): Promise<void> => enqueueSessionChange(restoreSession),
  save,
  forceLogoutDelete,
  blank: blankUser,
  getUser,
  getUserCodes,
  setUserCodes,
};
