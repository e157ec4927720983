import { network } from '#device/network';
import { message } from './message';

let isIgnored = false;
let isAsking = false;

/** The kind of network, such as "wifi"; "none" without one. */
export const getConnection = (): string => network.state.value.type;

/** Timed runs ask too: one question at a time is enough. */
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

/** For work that the user has not asked for, and need not hear of. */
export const isOffline = (): boolean => !isIgnored && !network.state.value.connected;

/** Whether there is a network, of the wanted kind if one is named. Without any, the user is told; he may ignore it for good. */
export function checkNetwork(wanted?: string): boolean {
  if (isIgnored) return true;
  const { connected, type } = network.state.value;
  if (!connected) void askForNetwork();
  return connected && (!wanted || wanted === type);
}
