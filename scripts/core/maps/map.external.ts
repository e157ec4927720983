import { mapProvider } from '#device/maps/google';
import type { Position } from '#device/maps/provider';
import { coords, coordsToString, getPositionText } from '#records/messages/whereabouts';
import { bb } from '#session/bb';
import { config } from '#session/config';
import { fenceEvent, initFences } from './alerts';
import { getFences, removeFences, watchFences } from './fences';
import { kpin, pin, pins } from './pins';
import { UNNAMED_PLACE } from './points';
import { geocodeAddress, hasPosition } from './position';

/** By the error code of the device's positioning. */
const err = ['', 'Permission denied to GPS device', 'Position unavailable at this time', 'Request timed out'];

const zoomByLines = [1, 5, 13, 16, 18, 18];

/** The more lines an address has, the closer one can go. */
function getZoom(locations = ''): number | undefined {
  const text = locations.trim();
  if (!text) return zoomByLines[0];
  if (text === 'coords') return zoomByLines[5];
  const separator = ['<br />', '\n'].find((mark) => text.includes(mark)) ?? ',';
  return zoomByLines[text.split(separator).length];
}

/** The address at a position, or the empty text. `store` makes it the address of the next events. */
async function geoToAddress(pos?: Partial<Position>, store = false): Promise<string> {
  const results = hasPosition(pos) ? await mapProvider.reverseGeocode(pos, config.mapsKey) : [];
  const address = results[0]?.formatted_address ?? '';
  if (store) bb.set('mapAddressString', address);
  return address;
}

/** Offered by name; the app itself has no caller. */
export const externalApi = {
  defaults: { name: UNNAMED_PLACE, pin, kpin, err, coords },
  pins,
  getZoom,
  geocodeAddress,
  geoToAddress,
  getGeoString: async (): Promise<string> => getPositionText(),
  coordsToString,
  initFences,
  getFences,
  removeFences,
  watchFences,
  fenceEvent,
};
