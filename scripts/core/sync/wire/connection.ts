import { message } from '#core/view/dialogs/message';
import { checkNetwork } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { isSettingOn } from '#session/codes';
import { hasReceivedCodes } from './lastSync';
import { pingServer } from './send';

/** Returns the office's reply to a small test request, or an empty text if the office can't be reached. */
const requestTestReply = (): Promise<string> => pingServer().catch(() => '');

/** Returns whether the office's database replies. If it doesn't, the user reads an alert, unless `silent` is true. */
export async function checkDataConnection(silent?: boolean): Promise<boolean> {
  const reply = await (silent ? requestTestReply() : spinner.showDuring(requestTestReply));
  const isConnected = reply.includes('TRUE');
  if (!isConnected && !silent) {
    void message.alert(
      'There is no Brantlow database connection. Please check the connection to the database, or the internet.',
      { title: 'Check Internet and database' },
    );
  }
  return isConnected;
}

/**
 * Returns whether the device can synchronise with the office. It needs a network of the `requiredType`, if there is
 * one, for example "wifi". If the setting "CheckDatabase" is on, the office's database must reply as well. That is not
 * tested for silent requests, nor before the device has received its settings.
 */
export async function checkConnection(silent?: boolean, requiredType?: string): Promise<boolean> {
  if (!checkNetwork(requiredType)) return false;
  if (silent || !hasReceivedCodes() || !isSettingOn('CheckDatabase')) return true;
  return checkDataConnection();
}
