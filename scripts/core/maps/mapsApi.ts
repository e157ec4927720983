import { effect } from '@preact/signals-core';
import { lifecycle } from '#device/lifecycle';
import { network } from '#device/network';
import { locateWith } from '#records/messages/whereabouts';
import { config } from '#session/config';
import { map } from './map';

const PROVIDER = 'https://maps.googleapis.com/maps/api/js';
const CALLBACK = 'onMapsApiLoaded';

let script: HTMLScriptElement | undefined;

/** Fetches the provider's library, once, as soon as there is a network; only an installation with a key has maps. */
export function loadMapsApi(): true {
  if (script || !config.mapsKey || !network.state.value.connected) return true;
  script = document.createElement('script');
  script.src = `${PROVIDER}?${new URLSearchParams({ key: config.mapsKey, sensor: 'true', callback: CALLBACK })}`;
  script.async = true;
  script.onerror = () => {
    script?.remove();
    script = undefined;
  };
  document.head.append(script);
  return true;
}

/** Needs the settings of the installation. A device that starts without a network gets its maps later. */
export function startMaps(): void {
  locateWith(map.getGeoString);
  Object.assign(globalThis, { [CALLBACK]: map.init });
  effect(() => void loadMapsApi());
  lifecycle.onResume(loadMapsApi);
}
