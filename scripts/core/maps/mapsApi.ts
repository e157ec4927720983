import { effect } from '@preact/signals-core';
import { message } from '#core/view/dialogs/message';
import { lifecycle } from '#device/lifecycle';
import { mapProvider } from '#device/maps/google';
import { network } from '#device/network';
import { config } from '#session/config';

const notLoadedError = {
  title: 'Google Maps Not Loaded',
  text: "Google Maps isn't loaded. Please connect to the internet and try again.",
};
const notConnectedError = {
  title: 'Not Connected',
  text: "An internet connection couldn't be found. Please connect to the internet and try again.",
};

/** Returns undefined if maps work. */
export function findMapsError(): { title: string; text: string } | undefined {
  if (!mapProvider.init()) return notLoadedError;
  return network.state.value.connected ? undefined : notConnectedError;
}

/** If maps can't be shown, tells the user why, unless `hideMessages` is true. */
export function allowMaps(hideMessages = false): boolean {
  const error = findMapsError();
  if (error && !hideMessages) void message.alert(error.text, { title: error.title });
  return !error;
}

/** Installations without a key have no maps. */
function loadProvider(): void {
  if (config.mapsKey && network.state.value.connected) mapProvider.load(config.mapsKey);
}

/** Call this when the settings of the installation are loaded, because they contain the key for the maps. */
export function startMaps(): void {
  effect(loadProvider);
  lifecycle.onResume(loadProvider);
}
