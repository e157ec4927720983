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

/** The texts for the error codes 1 to 3 of the device's positioning. */
const err = ['', 'Permission denied to GPS device', 'Position unavailable at this time', 'Request timed out'];

/** How far to zoom in, by the number of lines in an address. The first is for no address. */
const zoomByLineCount = [1, 5, 13, 16, 18, 18];

/** The more lines an address has, the more exact its position is. The text "coords" stands for coordinates. */
function getZoom(address = ''): number | undefined {
  const text = address.trim();
  if (!text) return zoomByLineCount[0];
  if (text === 'coords') return zoomByLineCount[5];
  const separator = ['<br />', '\n'].find((lineBreak) => text.includes(lineBreak)) ?? ',';
  return zoomByLineCount[text.split(separator).length];
}

/**
 * Returns an empty text if there is no address. With `store`, the app logs its events with this address until the
 * position changes.
 */
async function geoToAddress(pos?: Partial<Position>, store = false): Promise<string> {
  const results = hasPosition(pos) ? await mapProvider.reverseGeocode(pos, config.mapsKey) : [];
  const address = results[0]?.formatted_address ?? '';
  if (store) bb.set('mapAddressString', address);
  return address;
}

/** The app doesn't use these functions yet. Keep them and their names. */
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
