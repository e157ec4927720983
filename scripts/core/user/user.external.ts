import { cancelRuns } from '#core/sync/engine/queue';
import { database } from '#database/database';
import { storage } from '#device/storage';
import { file } from '#records/files/file';
import { getUser, getUserCodes, setUserCodes } from '#session/access/userData';
import { blankUser } from '#session/current';
import { restoreSession } from './restoreSession';
import { applyUserCodes, endSession, enqueueSessionChange, refreshStyleAndJobCount, setSessionUser } from './session';

/** Forgets the last login, and makes somebody the user without his password: the office can't be asked in his name. */
async function save(name: string): Promise<void> {
  for (const key of ['loginUsername', 'loginVehicle', 'loginRemember']) storage.remove(key);
  await enqueueSessionChange(async () => {
    await applyUserCodes(name);
    await setSessionUser(name, '', '');
    await refreshStyleAndJobCount();
  });
}

/** Empties the device but for the company's logos, and signs out. */
async function forceLogoutDelete(): Promise<void> {
  const logos = await file.getLogos();
  // An answer still on its way would fill the device again.
  cancelRuns();
  await database.deleteData(true);
  const rows = logos.map((logo) => ({ ...logo, tableID: undefined }));
  if (rows.length) await database.save('File', rows, { bypass: true });
  await enqueueSessionChange(endSession);
}

/** Offered by name; the app itself has no caller. */
export const externalApi = {
  load: (): Promise<void> => enqueueSessionChange(restoreSession),
  save,
  forceLogoutDelete,
  blank: blankUser,
  getUser,
  getUserCodes,
  setUserCodes,
};
