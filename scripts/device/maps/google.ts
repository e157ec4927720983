import { http } from '../http';
import { createGoogleMap } from './googleCanvas';
import { callWithTimeout, type GoogleTools, googleTools, REPLY_TIMEOUT } from './googleTools';
import type { MapProvider } from './provider';

const API = 'https://maps.googleapis.com/maps/api';
const CALLBACK = 'onMapsApiLoaded';

let script: HTMLScriptElement | undefined;

function loadedTools(): GoogleTools {
  const loaded = googleTools();
  if (!loaded) throw new Error('The maps library is not loaded.');
  return loaded;
}

export const mapProvider: MapProvider = {
  load(key) {
    if (script) return;
    Object.assign(globalThis, { [CALLBACK]: () => {} });
    script = document.createElement('script');
    script.src = `${API}/js?${new URLSearchParams({ key, sensor: 'true', callback: CALLBACK })}`;
    script.async = true;
    script.onerror = () => {
      script?.remove();
      script = undefined;
    };
    document.head.append(script);
  },

  init: () => !!googleTools(),

  async geocode(address) {
    const { geocoder } = loadedTools();
    const { result } = await callWithTimeout<google.maps.GeocoderResult[]>((answer) =>
      geocoder.geocode({ address }, answer),
    );
    return (result ?? []).map(({ geometry: { location } }) => ({
      geometry: { location: { lat: location.lat(), lng: location.lng() } },
    }));
  },

  async reverseGeocode({ lat, lng }, key) {
    const query = new URLSearchParams({ latlng: `${lat},${lng}`, language: 'en', ...(key && { key }) });
    const reply = await http.send({ url: `${API}/geocode/json?${query}`, timeout: REPLY_TIMEOUT });
    if (!reply.ok) throw new Error(`The geocoder answered ${reply.status}.`);
    const { results } = JSON.parse(reply.text);
    return Array.isArray(results) ? results : [];
  },

  createMap: (element, steps) => createGoogleMap(element, steps, loadedTools()),
};
