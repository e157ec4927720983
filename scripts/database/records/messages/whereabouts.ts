import { bb } from '#session/bb';

interface PositionRecord {
  coords: { latitude: number; longitude: number };
}

/** Positions that are none, as they come from a device: switched off, and not found. */
export const coords = {
  disabled: { coords: { latitude: -1, longitude: -1 } },
  notFound: { coords: { latitude: 0, longitude: 0 } },
};

/** Makes it the device's last position, and answers its text. */
export function coordsToString({ coords: { latitude: lat, longitude: lng } }: PositionRecord): string {
  const text = `${lat},${lng}`;
  bb.set('mapGeoCoords', { lat, lng });
  bb.set('mapGeoString', text);
  return text;
}

/** Where the device is, for what is written now: its own positioning is switched off. */
export function getPositionText(): string {
  const before = bb.get('mapGeoString');
  const text = coordsToString(coords.disabled);
  // The last address was that of another place.
  if (text !== before) bb.set('mapAddressString', '');
  return text;
}
