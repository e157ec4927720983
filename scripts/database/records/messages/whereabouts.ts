import { bb } from '#session/bb';

interface PositionRecord {
  coords: { latitude: number; longitude: number };
}

/** The coordinates that stand for no position: positioning is switched off, or no position was found. */
export const coords = {
  disabled: { coords: { latitude: -1, longitude: -1 } },
  notFound: { coords: { latitude: 0, longitude: 0 } },
};

/** Stores a position as the last one of the device. Returns it as a text, such as "-33.87,151.21". */
export function coordsToString({ coords: { latitude: lat, longitude: lng } }: PositionRecord): string {
  const text = `${lat},${lng}`;
  bb.set('mapGeoCoords', { lat, lng });
  bb.set('mapGeoString', text);
  return text;
}

/**
 * Returns the position that is stored with a new message or event. This is always "-1,-1" (unknown), because the app
 * doesn't use positioning.
 */
export function getPositionText(): string {
  const previousText = bb.get('mapGeoString');
  const text = coordsToString(coords.disabled);
  // The stored address belongs to the previous position.
  if (text !== previousText) bb.set('mapAddressString', '');
  return text;
}
