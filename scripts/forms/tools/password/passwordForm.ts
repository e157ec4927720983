import { signOut } from '#core/app/signOut';
import { addReason } from '#core/sync/requests/syncDialogs';
import { type SyncResult, sync } from '#core/sync/sync';
import { checkLogin } from '#core/user/credentials';
import { findStaff } from '#core/user/session';
import { user } from '#core/user/user';
import { message } from '#core/view/dialogs/message';
import { checkNetwork } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { storage } from '#device/storage';
import { createState, current } from '#session/current';

const blank = { passwordOld: '', passwordNew: '', passwordConfirm: '' };

export const state = createState({ ...blank, isShown: false });

const fail = (text: string) => message.alert(text, { title: 'Change Password Failed' });

function findFault({ passwordOld, passwordNew, passwordConfirm }: typeof blank): string | undefined {
  if (!passwordNew) return 'Please enter new password.';
  if (passwordConfirm !== passwordNew) return 'Password does not match the confirm password.';
  return passwordNew === passwordOld ? 'New password and current password are the same.' : undefined;
}

/** From now on the old password opens nothing here, under whichever of his names the user has signed in before. */
function replacePassword(newPassword: string): void {
  const others = user.knownNames().filter((name) => name !== current.sync.username && findStaff([current.user], name));
  for (const name of others) user.setUser(name, {});
  user.storePassword(newPassword);
  storage.set('loginRemember', 'false');
}

/** Only the answer may have been lost: then the office knows the new password, and refuses the old one from now on. */
async function isTakenAnyway({ outcome }: SyncResult, newPassword: string): Promise<boolean> {
  if (outcome !== 'unanswered') return false;
  return (await spinner.showDuring(() => checkLogin(current.sync.username, newPassword))) === 'welcome';
}

/** Answers why the office did not change it; nothing when it did. */
async function askOffice(oldPassword: string, newPassword: string): Promise<string | undefined> {
  const answer = await sync.sendRequest({ type: 'ChangePassword', oldPassword, newPassword }, 'alone');
  const [verdict] = answer.updates.Event ?? [];
  const isChanged = answer.outcome === 'done' ? verdict?.etype === 'true' : await isTakenAnyway(answer, newPassword);
  if (!isChanged)
    return String(verdict?.edetails || addReason('Error Changing Password. Please Try Again Later.', answer));
  replacePassword(newPassword);
  await spinner.showDuring(storage.flush);
  return undefined;
}

const empty = (): void => void Object.assign(state, blank);

export const passwordForm = {
  show: empty,
  hide: empty,
  reset: () => Object.assign(state, { isShown: false }),

  showPassword: (isShown: boolean) => Object.assign(state, { isShown }),

  async set(): Promise<unknown> {
    const fault = findFault(state);
    if (fault) return fail(fault);
    if (!checkNetwork()) return undefined;
    const refusal = await askOffice(state.passwordOld, state.passwordNew);
    void sync.finaliseSync();
    if (refusal) return fail(refusal);
    await message.alert('Password has been changed successfully. Please re-login.', { title: 'Change Password Done' });
    return signOut();
  },
};
