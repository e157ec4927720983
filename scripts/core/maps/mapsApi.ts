import { effect } from '@preact/signals-core';
import { message } from '#core/view/dialogs/message';
import { lifecycle } from '#device/lifecycle';
import { mapProvider } from '#device/maps/google';
import { network } from '#device/network';
import { config } from '#session/config';

const notLoaded = {
  title: 'Google Maps Not Loaded',
  text: "Google Maps isn't loaded. Please connect to the internet and try again.",
};
const notConnected = {
  title: 'Not Connected',
  text: "An internet connection couldn't be found. Please connect to the internet and try again.",
};

/** Why there is no map now. */
export function findMapsError(): { title: string; text: string } | undefined {
  if (!mapProvider.init()) return notLoaded;
  return network.state.value.connected ? undefined : notConnected;
}

export function allowMaps(hideMessages = false): boolean {
  const why = findMapsError();
  if (why && !hideMessages) void message.alert(why.text, { title: why.title });
  return !why;
}

/** Fetches the provider's library, once, as soon as there is a network; only an installation with a key has maps. */
function load(): void {
  if (config.mapsKey && network.state.value.connected) mapProvider.load(config.mapsKey);
}

/** Needs the settings of the installation. A device that starts without a network gets its maps later. */
export function startMaps(): void {
  effect(load);
  lifecycle.onResume(load);
}
