import { message } from '#core/view/dialogs/message';
import { checkNetwork } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { isSettingOn } from '#session/codes';
import { hasReceivedCodes } from './lastSync';
import { pingServer } from './send';

/** Returns the server's reply to a small test request, or an empty text if the server can't be reached. */
const requestTestReply = (): Promise<string> => pingServer().catch(() => '');

/**
 * Tests whether the server can reach its database, and returns the result. If the database can't be reached, shows an
 * alert, unless `silent` is true.
 */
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
 * Returns whether the device can synchronise. `requiredType` is the kind of network that is needed, for example "wifi".
 * By default, any network is enough. If the office's setting "CheckDatabase" is on, the server's database must reply as
 * well. The database isn't tested for silent requests, or before the device has received its settings.
 */
export async function checkConnection(silent?: boolean, requiredType?: string): Promise<boolean> {
  if (!checkNetwork(requiredType)) return false;
  if (silent || !hasReceivedCodes() || !isSettingOn('CheckDatabase')) return true;
  return checkDataConnection();
}
