import { signOut } from '#core/app/signOut';
import { addReason } from '#core/sync/requests/syncDialogs';
import { type SyncResult, sync } from '#core/sync/sync';
import { checkLogin } from '#core/user/credentials';
import { findStaffMember } from '#core/user/session';
import { user } from '#core/user/user';
import { message } from '#core/view/dialogs/message';
import { checkNetwork } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { storage } from '#device/storage';
import { createState, current } from '#session/current';

const emptyFields = { passwordOld: '', passwordNew: '', passwordConfirm: '' };

export const passwordState = createState({ ...emptyFields, isShown: false });

const showFailure = (text: string) => message.alert(text, { title: 'Change Password Failed' });

function findError({ passwordOld, passwordNew, passwordConfirm }: typeof emptyFields): string | undefined {
  if (!passwordNew) return 'Please enter new password.';
  if (passwordConfirm !== passwordNew) return 'Password does not match the confirm password.';
  return passwordNew === passwordOld ? 'New password and current password are the same.' : undefined;
}

/**
 * The user may also have signed in with other names, such as their e-mail address. The old password is deleted for
 * these names, because it would still work there without a network.
 */
function replacePassword(newPassword: string): void {
  const otherNames = user
    .knownUserNames()
    .filter((name) => name !== current.sync.username && findStaffMember([current.user], name));
  for (const name of otherNames) user.setUser(name, {}); // deletes what is stored for the name
  user.storePassword(newPassword);
  storage.set('loginRemember', 'false');
}

/** If the reply got lost, signs in with the new password to find out whether the server has changed it. */
async function isChangedWithoutReply({ outcome }: SyncResult, newPassword: string): Promise<boolean> {
  if (outcome !== 'unanswered') return false;
  const verdict = await spinner.showDuring(() => checkLogin(current.sync.username, newPassword));
  return verdict === 'welcome';
}

async function changePassword(oldPassword: string, newPassword: string): Promise<string | undefined> {
  const result = await sync.sendRequest({ type: 'ChangePassword', oldPassword, newPassword }, 'alone');
  // The server replies with an event. The type of this event is "true" if the password was changed.
  const [reply] = result.updates.Event ?? [];
  const isConfirmed = reply?.etype === 'true';
  const isChanged = result.outcome === 'done' ? isConfirmed : await isChangedWithoutReply(result, newPassword);
  if (!isChanged) {
    const reasonOfServer = reply?.edetails;
    return String(reasonOfServer || addReason('Error Changing Password. Please Try Again Later.', result));
  }
  replacePassword(newPassword);
  await spinner.showDuring(storage.flush);
  return undefined;
}

const clearFields = (): void => void Object.assign(passwordState, emptyFields);

export const passwordForm = {
  show: clearFields,
  hide: clearFields,
  reset: () => Object.assign(passwordState, { isShown: false }),

  showPassword: (isShown: boolean) => Object.assign(passwordState, { isShown }),

  async set(): Promise<unknown> {
    const error = findError(passwordState);
    if (error) return showFailure(error);
    if (!checkNetwork()) return undefined;
    const refusal = await changePassword(passwordState.passwordOld, passwordState.passwordNew);
    void sync.finaliseSync();
    if (refusal) return showFailure(refusal);
    await message.alert('Password has been changed successfully. Please re-login.', { title: 'Change Password Done' });
    return signOut();
  },
};
