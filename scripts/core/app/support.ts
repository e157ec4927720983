import { message } from '#core/view/dialogs/message';
import { remoteSupport } from '#device/apps/remoteSupport';
import { config } from '#session/config';
import { current } from '#session/current';

function supportTokenOf(platform: string): string {
  if (platform.toLowerCase() === 'ios') return config.remoteSupportIos;
  return platform.toLowerCase() === 'android' ? config.remoteSupportAndroid : '';
}

/** The support can then see the screen of the device. The user gets the `code` from them on the telephone. */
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
