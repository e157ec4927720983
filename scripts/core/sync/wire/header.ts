import { network } from '#device/network';
import { storage } from '#device/storage';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';

const equalsIgnoringCase = (name: string) => (text?: string) => text?.toLowerCase() === name.toLowerCase();

/**
 * Returns the initials of the user in capitals, by which the server identifies them. `code` are the initials of the
 * signed-in user. If nobody is signed in, looks up the name of the last login in the list of staff.
 */
export function userInit(code = current.user.ccode): string {
  if (code) return code.toUpperCase();
  const name = current.sync.username || current.loginUser || storage.get('loginUsername') || 'NO USER';
  // The reference data of the type "Payemp" is the list of staff, with the initials in `ccode`.
  const staff = getBufferList('Payemp');
  const employee = staff.find(({ ccode: initials, cnumber: number }) =>
    [initials, number].some(equalsIgnoringCase(name)),
  );
  return (employee?.ccode ?? name).toUpperCase();
}

/** The part of a request's header that describes the device. */
export const deviceDetails = () => ({
  version: current.platform.version,
  platform: current.platform.platform,
  connectType: network.state.value.type,
});
