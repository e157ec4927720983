import { network } from '#device/network';
import { message } from './message';

/** Whether the user has chosen "Ignore". They aren't asked about the network again until the app restarts. */
let isIgnored = false;
let isAsking = false;

/** The type of the network, such as "wifi", or "none". */
export const getConnection = (): string => network.state.value.type;

/** Background work may also call this function while the question is open. */
async function askForNetwork(): Promise<void> {
  if (isAsking) return;
  isAsking = true;
  const buttonNumber = await message.confirm('There is no internet connection. Please connect to the internet.', {
    title: 'Check Internet',
    buttons: ['Okay', 'Ignore'],
  });
  isAsking = false;
  const hasChosenIgnore = buttonNumber === 2;
  isIgnored ||= hasChosenIgnore;
}

/** Doesn't tell the user: use this for work that they haven't asked for. False once they have chosen "Ignore". */
export const isOffline = (): boolean => !isIgnored && !network.state.value.connected;

/**
 * With a `requiredType` such as "wifi", the network must also be of this type. If the device is offline, tells the
 * user. Always returns true after they have chosen "Ignore".
 */
export function checkNetwork(requiredType?: string): boolean {
  if (isIgnored) return true;
  const { connected, type } = network.state.value;
  if (!connected) void askForNetwork();
  return connected && (!requiredType || requiredType === type);
}
