import { bb } from '#session/bb';

/** Positions that are none, as they come from a device: switched off, and not found. */
const coords = {
  disabled: { coords: { latitude: -1, longitude: -1 } },
  notFound: { coords: { latitude: 0, longitude: 0 } },
};

/** What other parts of the app ask of the maps. */
export const map = {
  defaults: { coords },

  /** The provider's library is there. */
  init: (): void => bb.set('mapLoaded', true),

  /** Latitude and longitude with a comma between them. The device's own positioning is switched off. */
  async getGeoString(): Promise<string> {
    const { latitude, longitude } = coords.disabled.coords;
    const position = `${latitude},${longitude}`;
    bb.set('mapGeoCoords', { lat: latitude, lng: longitude });
    bb.set('mapGeoString', position);
    return position;
  },
};
