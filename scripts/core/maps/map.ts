import { isYes } from '#session/codes';
import { fenceEvent, initFences } from './alerts';
import { addFences, getFences, removeAllFences, removeFences, watchFences } from './fences';
import { allowMaps } from './mapsApi';
import { detectPin, getZoom, kpin, pin, pins } from './pins';
import { loader, navigate, UNNAMED } from './points';
import { coords, coordsToString, geocodeAddress, geoToAddress, getGeoCoords, getGeoString } from './position';

/** By the error code of the device's positioning. */
const err = ['', 'Permission denied to GPS device', 'Position unavailable at this time', 'Request timed out'];

/** What other parts of the app ask of the maps. */
export const map = {
  defaults: { name: UNNAMED, pin, kpin, err, coords },
  /** Whether the office wants map buttons in the rows. */
  isEnabled: (): boolean => isYes('EnableGoogleMaps'),
  allowMaps,
  loadAddress: loader('Address'),
  loadGeolocation: loader('Geolocation'),
  loadMulti: loader('Multi'),
  navigate,

  pins,
  detectPin,
  getZoom,

  geocodeAddress,
  geoToAddress,
  getGeoCoords,
  getGeoString,
  coordsToString,

  initFences,
  addFences,
  getFences,
  removeFences,
  removeAllFences,
  watchFences,
  fenceEvent,
};
