import { message } from '#core/view/dialogs/message';
import { checkNetwork } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { isSettingOn } from '#session/codes';
import { hasReceivedCodes } from './lastSync';
import { pingOffice } from './send';

/** The reply to a small request; none when the office can't be reached. */
const askOffice = (): Promise<string> => pingOffice().catch(() => '');

/** Whether the office's database answers. */
export async function checkDataConnection(silent?: boolean): Promise<boolean> {
  const reply = await (silent ? askOffice() : spinner.showDuring(askOffice));
  const answers = reply.includes('TRUE');
  if (!answers && !silent) {
    void message.alert(
      'There is no Brantlow database connection. Please check the connection to the database, or the internet.',
      { title: 'Check Internet and database' },
    );
  }
  return answers;
}

/** Whether the office can be reached: over a network of the wanted kind and, where the office asks for it, with its database. */
export async function checkConnection(silent?: boolean, wanted?: string): Promise<boolean> {
  if (!checkNetwork(wanted)) return false;
  if (silent || !hasReceivedCodes() || !isSettingOn('CheckDatabase')) return true;
  return checkDataConnection();
}
