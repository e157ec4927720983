import { message } from '#core/view/dialogs/message';
import { checkNetwork } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { isSettingOn } from '#session/codes';
import { hasReceivedCodes } from './lastSync';
import { pingServer } from './send';

const requestTestReply = (): Promise<string> => pingServer().catch(() => '');

/** Whether the server can reach its database. If not, shows an alert, unless `silent` is true. */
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
 * `requiredType` is the kind of network that is needed, such as "wifi". `silent` only leaves out the test of the
 * server's database: if there is no network, the user is still told.
 */
export async function checkConnection(silent?: boolean, requiredType?: string): Promise<boolean> {
  if (!checkNetwork(requiredType)) return false;
  if (silent || !hasReceivedCodes() || !isSettingOn('CheckDatabase')) return true;
  return checkDataConnection();
}
