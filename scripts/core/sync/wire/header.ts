import { network } from '#device/network';
import { storage } from '#device/storage';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';

const equalsIgnoringCase = (name: string) => (text?: string) => text?.toLowerCase() === name.toLowerCase();

/**
 * Returns the initials of the user, by which the server identifies them. If nobody is signed in, looks up the name of
 * the last login in the list of staff.
 */
export function userInit(code = current.user.ccode): string {
  if (code) return code.toUpperCase();
  const name = current.sync.username || current.loginUser || storage.get('loginUsername') || 'NO USER';
  const staff = getBufferList('Payemp');
  const employee = staff.find(({ ccode: initials, cnumber: number }) =>
    [initials, number].some(equalsIgnoringCase(name)),
  );
  return (employee?.ccode ?? name).toUpperCase();
}

export const deviceDetails = () => ({
  version: current.platform.version,
  platform: current.platform.platform,
  connectType: network.state.value.type,
});
