import { network } from '#device/network';
import { message } from './message';

/** Whether the user has chosen "Ignore". They aren't asked about the network again until the app restarts. */
let isIgnored = false;
let isAsking = false;

/** The type of the network, such as "wifi", or "none". */
export const getConnection = (): string => network.state.value.type;

/**
 * Asks the user to connect to the internet. Does nothing while the question is open, as background work asks as well.
 */
async function askForNetwork(): Promise<void> {
  if (isAsking) return;
  isAsking = true;
  const button = await message.confirm('There is no internet connection. Please connect to the internet.', {
    title: 'Check Internet',
    buttons: ['Okay', 'Ignore'],
  });
  isAsking = false;
  isIgnored ||= button === 2;
}

/** Whether there is no network. Doesn't tell the user: use it for work that they haven't asked for. */
export const isOffline = (): boolean => !isIgnored && !network.state.value.connected;

/**
 * Returns whether there is a network, and of the given type if there is one, such as "wifi". Without any network, the
 * user is told so. If they have chosen to ignore this, always returns true.
 */
export function checkNetwork(requiredType?: string): boolean {
  if (isIgnored) return true;
  const { connected, type } = network.state.value;
  if (!connected) void askForNetwork();
  return connected && (!requiredType || requiredType === type);
}
