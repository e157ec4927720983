import { message } from '#core/view/dialogs/message';
import { remoteSupport } from '#device/apps/remoteSupport';
import { config } from '#session/config';
import { current } from '#session/current';

function tokenOf(platform: string): string {
  if (platform.toLowerCase() === 'ios') return config.remoteSupportIos;
  return platform.toLowerCase() === 'android' ? config.remoteSupportAndroid : '';
}

/** Opens a remote-support session with the code that the user was given on the telephone. */
export function startTeamViewer(code: string): void {
  if (!remoteSupport.isAvailable()) {
    message.alert('TeamViewer is unavailable.', { title: 'TeamViewer Not Found' });
  } else if (!code) {
    message.alert('Please enter the Session Code provided to you.', { title: 'Session Code Required' });
  } else {
    // The support program itself tells the user what goes wrong from here on.
    remoteSupport.open(code, tokenOf(current.platform.platform)).catch(() => {});
  }
}
