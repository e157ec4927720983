import type { Position } from '#device/maps/provider';
import { whereabouts } from '#records/messages/whereabouts';
import { bb } from '#session/bb';
import { isYes } from '#session/codes';
import { addFences, removeAllFences } from './fences';
import { offered } from './map.offered';
import { allowMaps } from './mapsApi';
import { detectPin } from './pins';
import { loader, showWay } from './points';

/** What other parts of the app ask of the maps. */
export const map = {
  /** Whether the office wants map buttons in the rows. */
  isEnabled: (): boolean => isYes('EnableGoogleMaps'),
  allowMaps,
  loadAddress: loader('Address'),
  loadGeolocation: loader('Geolocation'),
  loadMulti: loader('Multi'),
  navigate: showWay,

  detectPin,
  async getGeoCoords(): Promise<Position> {
    whereabouts();
    return bb.get('mapGeoCoords') as Position;
  },
  addFences,
  removeAllFences,
  ...offered,
};
