import { message } from '#core/view/dialogs/message';
import { remoteSupport } from '#device/apps/remoteSupport';
import { config } from '#session/config';
import { current } from '#session/current';

/** Returns the key for remote support on this platform, from the settings of the installation. */
function supportTokenOf(platform: string): string {
  if (platform.toLowerCase() === 'ios') return config.remoteSupportIos;
  return platform.toLowerCase() === 'android' ? config.remoteSupportAndroid : '';
}

/**
 * Starts a session in which the support can see the screen of the device. The user gets the `code` of the session from
 * the support on the telephone.
 */
export function startTeamViewer(code: string): void {
  if (!remoteSupport.isAvailable()) {
    message.alert('TeamViewer is unavailable.', { title: 'TeamViewer Not Found' });
  } else if (!code) {
    message.alert('Please enter the Session Code provided to you.', { title: 'Session Code Required' });
  } else {
    // Ignore errors, because the support app itself shows them to the user.
    remoteSupport.open(code, supportTokenOf(current.platform.platform)).catch(() => {});
  }
}
