import { bb } from '#session/bb';

interface PositionRecord {
  coords: { latitude: number; longitude: number };
}

/** The coordinates that stand for an unknown position. */
export const coords = {
  disabled: { coords: { latitude: -1, longitude: -1 } },
  notFound: { coords: { latitude: 0, longitude: 0 } },
};

/** Returns a text such as "-33.87,151.21". Also stores the position as the last one of the device. */
export function coordsToString({ coords: { latitude: lat, longitude: lng } }: PositionRecord): string {
  const text = `${lat},${lng}`;
  bb.set('mapGeoCoords', { lat, lng });
  bb.set('mapGeoString', text);
  return text;
}

/** Always returns "-1,-1" (unknown), because the app doesn't use positioning. */
export function getPositionText(): string {
  const previousText = bb.get('mapGeoString');
  const text = coordsToString(coords.disabled);
  // The stored address belongs to the previous position.
  if (text !== previousText) bb.set('mapAddressString', '');
  return text;
}
