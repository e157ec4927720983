import { network } from '#device/network';
import { storage } from '#device/storage';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';

const isLogin = (name: string) => (text?: string) => text?.toLowerCase() === name.toLowerCase();

/**
 * The initials under which the office knows the user, in capitals: those of who has signed in, also where the list of
 * staff doesn't name him yet. Before there is a user, those of the last who was here.
 */
export function userInit(code = current.user.ccode): string {
  const name = code || current.sync.username || current.loginUser || storage.get('loginUsername') || 'NO USER';
  if (code) return code.toUpperCase();
  const match = getBufferList('Payemp').find(({ ccode, cnumber }) => [ccode, cnumber].some(isLogin(name)));
  return (match?.ccode ?? name).toUpperCase();
}

/** What every message says of the device. */
export const deviceDetails = () => ({
  version: current.platform.version,
  platform: current.platform.platform,
  connectType: network.state.value.type,
});
