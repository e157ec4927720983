import { http } from '../http';
import { googleCanvas } from './googleCanvas';
import { ask, PATIENCE, type Tools, tools } from './googleTools';
import type { MapProvider } from './provider';

const API = 'https://maps.googleapis.com/maps/api';
const CALLBACK = 'onMapsApiLoaded';

let script: HTMLScriptElement | undefined;

function loadedTools(): Tools {
  const loaded = tools();
  if (!loaded) throw new Error('The maps library is not loaded.');
  return loaded;
}

export const provider: MapProvider = {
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

  init: () => !!tools(),

  async geocode(address) {
    const { geocoder } = loadedTools();
    const { result } = await ask<google.maps.GeocoderResult[]>((answer) => geocoder.geocode({ address }, answer));
    return (result ?? []).map(({ geometry: { location } }) => ({
      geometry: { location: { lat: location.lat(), lng: location.lng() } },
    }));
  },

  async reverseGeocode({ lat, lng }, key) {
    const query = new URLSearchParams({ latlng: `${lat},${lng}`, language: 'en', ...(key && { key }) });
    const reply = await http.send({ url: `${API}/geocode/json?${query}`, timeout: PATIENCE });
    if (!reply.ok) throw new Error(`The geocoder answered ${reply.status}.`);
    const { results } = JSON.parse(reply.text);
    return Array.isArray(results) ? results : [];
  },

  createMap: (element, steps) => googleCanvas(element, steps, loadedTools()),
};
