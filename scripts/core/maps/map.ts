import type { Position } from '#device/maps/provider';
import { getPositionText } from '#records/messages/whereabouts';
import { bb } from '#session/bb';
import { isSettingOn } from '#session/codes';
import { addFences, removeAllFences } from './fences';
import { externalApi } from './map.external';
import { allowMaps } from './mapsApi';
import { detectPin } from './pins';
import { createMapLoader, openDirections } from './points';

/** What other parts of the app ask of the maps. */
export const map = {
  /** Whether the office wants map buttons in the rows. */
  isEnabled: (): boolean => isSettingOn('EnableGoogleMaps'),
  allowMaps,
  loadAddress: createMapLoader('Address'),
  loadGeolocation: createMapLoader('Geolocation'),
  loadMulti: createMapLoader('Multi'),
  navigate: openDirections,

  detectPin,
  async getGeoCoords(): Promise<Position> {
    getPositionText();
    return bb.get('mapGeoCoords') as Position;
  },
  addFences,
  removeAllFences,
  ...externalApi,
};
