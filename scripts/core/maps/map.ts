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
  /** Whether the office wants map buttons in the rows. */
  isEnabled: (): boolean => isYes('EnableGoogleMaps'),
  allowMaps,
  loadAddress: loader('Address'),
  loadGeolocation: loader('Geolocation'),
  loadMulti: loader('Multi'),
  navigate,

  detectPin,
  getGeoCoords,
  addFences,
  removeAllFences,

  // Offered by name; the app itself has no caller.
  defaults: { name: UNNAMED, pin, kpin, err, coords },
  pins,
  getZoom,
  geocodeAddress,
  geoToAddress,
  getGeoString,
  coordsToString,
  initFences,
  getFences,
  removeFences,
  watchFences,
  fenceEvent,
};
