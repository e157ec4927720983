import type { Position } from '#device/maps/provider';
import { getPositionText } from '#records/messages/whereabouts';
import { bb } from '#session/bb';
import { isSettingOn } from '#session/codes';
import { addFences, removeAllFences } from './fences';
import { externalApi } from './map.external';
import { allowMaps } from './mapsApi';
import { detectPin } from './pins';
import { createMapOpener, openDirections } from './points';

/**
 * The functions with which screens open the map page or the navigation app of the device, and watch geofences (areas
 * that report when the crew enters or leaves them).
 */
export const map = {
  /** Whether the office wants map buttons in the rows. */
  isEnabled: (): boolean => isSettingOn('EnableGoogleMaps'),
  allowMaps, // returns whether maps can be shown, and tells the user if not
  loadAddress: createMapOpener('Address'), // opens the map with an address
  loadGeolocation: createMapOpener('Geolocation'), // opens the map with a position
  loadMulti: createMapOpener('Multi'), // opens the map with several places
  navigate: openDirections,

  detectPin, // returns the pin for a place, by its description
  /** Returns the last position of the device. */
  async getGeoCoords(): Promise<Position> {
    getPositionText();
    return bb.get('mapGeoCoords') as Position;
  },
  addFences,
  removeAllFences,
  // The app doesn't use these functions yet. Keep them and their names.
  ...externalApi,
};
