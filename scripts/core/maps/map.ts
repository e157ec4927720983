import type { Position } from '#device/maps/provider';
import { getPositionText } from '#records/messages/whereabouts';
import { bb } from '#session/bb';
import { isSettingOn } from '#session/codes';
import { addFences, removeAllFences } from './fences';
import { externalApi } from './map.external';
import { allowMaps } from './mapsApi';
import { detectPin } from './pins';
import { createMapOpener, openDirections } from './points';

export const map = {
  /** Whether the office wants map buttons in the rows. */
  isEnabled: (): boolean => isSettingOn('EnableGoogleMaps'),
  allowMaps,
  loadAddress: createMapOpener('Address'),
  loadGeolocation: createMapOpener('Geolocation'),
  loadMulti: createMapOpener('Multi'),
  navigate: openDirections,

  detectPin,
  async getGeoCoords(): Promise<Position> {
    // Also sets `mapGeoCoords`.
    getPositionText();
    return bb.get('mapGeoCoords') as Position;
  },
  addFences,
  removeAllFences,
  // The app doesn't use these functions yet. Keep them and their names.
  ...externalApi,
};
