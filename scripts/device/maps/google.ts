/*
 * Connects the app to Google Maps: it loads the library, looks up addresses and creates maps.
 * `load` only starts the download, and `init` tells whether the tools are ready. `geocode` and
 * `createMap` fail without them, whereas `reverseGeocode` sends its own HTTP request and doesn't
 * need the library.
 */
import { http } from '../http';
import { createGoogleMap } from './googleCanvas';
import { callWithTimeout, type GoogleTools, googleTools, REPLY_TIMEOUT } from './googleTools';
import type { MapProvider } from './provider';

const API_ADDRESS = 'https://maps.googleapis.com/maps/api';
/** Google Maps requires the name of a global function, which it calls after loading. It does nothing here. */
const CALLBACK_NAME = 'onMapsApiLoaded';

let script: HTMLScriptElement | undefined;

function getToolsOrThrow(): GoogleTools {
  const tools = googleTools();
  if (!tools) throw new Error('The maps library is not loaded.');
  return tools;
}

export const mapProvider: MapProvider = {
  load(key) {
    // Further calls do nothing as long as the script element is kept.
    if (script) return;
    Object.assign(globalThis, { [CALLBACK_NAME]: () => {} });
    script = document.createElement('script');
    script.src = `${API_ADDRESS}/js?${new URLSearchParams({ key, sensor: 'true', callback: CALLBACK_NAME })}`;
    script.async = true;
    // Forgets the failed script, so that a later `load` can try again.
    script.onerror = () => {
      script?.remove();
      script = undefined;
    };
    document.head.append(script);
  },

  init: () => !!googleTools(),

  async geocode(address) {
    const { geocoder } = getToolsOrThrow();
    const { result } = await callWithTimeout<google.maps.GeocoderResult[]>((onReply) =>
      geocoder.geocode({ address }, onReply),
    );
    // The library's locations have methods, so they are turned into plain numbers. No result gives
    // an empty list.
    return (result ?? []).map(({ geometry: { location } }) => ({
      geometry: { location: { lat: location.lat(), lng: location.lng() } },
    }));
  },

  async reverseGeocode({ lat, lng }, key) {
    // An empty `key` is left out of the address.
    const query = new URLSearchParams({ latlng: `${lat},${lng}`, language: 'en', ...(key && { key }) });
    const reply = await http.send({ url: `${API_ADDRESS}/geocode/json?${query}`, timeout: REPLY_TIMEOUT });
    if (!reply.ok) throw new Error(`The geocoder answered ${reply.status}.`);
    const { results } = JSON.parse(reply.text);
    return Array.isArray(results) ? results : [];
  },

  createMap: (element, steps) => createGoogleMap(element, steps, getToolsOrThrow()),
};
