import { provider } from '#device/maps/google';
import type { Geocoded, Position } from '#device/maps/provider';
import { bb } from '#session/bb';
import { config } from '#session/config';

interface PositionRecord {
  coords: { latitude: number; longitude: number };
}

/** Positions that are none, as they come from a device: switched off, and not found. */
export const coords = {
  disabled: { coords: { latitude: -1, longitude: -1 } },
  notFound: { coords: { latitude: 0, longitude: 0 } },
};

export const positionText = ({ lat, lng }: Position): string => `${lat},${lng}`;

const isDummy = ({ lat, lng }: Position): boolean => lat === lng && (lat === 0 || lat === -1);

/** The place that a text such as "51.5,-0.12" names; none for a broken text, or one that says "no position". */
export function readPosition(text = ''): Position | undefined {
  const parts = text.split(',').map(Number.parseFloat);
  const [lat = 0, lng = 0] = parts;
  return parts.length === 2 && parts.every(Number.isFinite) && !isDummy({ lat, lng }) ? { lat, lng } : undefined;
}

/** Whether it has a position that is worth showing, or asking about. */
export const isPlaced = <T extends Partial<Position>>(point?: T): point is T & Position =>
  !!point?.lat && !!point.lng && !isDummy({ lat: point.lat, lng: point.lng });

/** What the geocoder found, or the address itself when it found nothing. */
export async function geocodeAddress(address: string): Promise<Geocoded[] | string> {
  const results = await provider.geocode(address);
  return results.length ? results : address;
}

export async function locate(address: string): Promise<Position | undefined> {
  const answer = await geocodeAddress(address);
  return typeof answer === 'string' ? undefined : answer[0]?.geometry.location;
}

/** The address at a position, or the empty text. `store` makes it the address of the next events. */
export async function geoToAddress(pos?: Partial<Position>, store = false): Promise<string> {
  const results = isPlaced(pos) ? await provider.reverseGeocode(pos, config.mapsKey) : [];
  const address = results[0]?.formatted_address ?? '';
  if (store) bb.set('mapAddressString', address);
  return address;
}

/** Makes it the device's last position, and answers its text. */
export function coordsToString({ coords: { latitude: lat, longitude: lng } }: PositionRecord): string {
  const text = positionText({ lat, lng });
  bb.set('mapGeoCoords', { lat, lng });
  bb.set('mapGeoString', text);
  return text;
}

/** The device's own positioning is switched off. Whoever asks is about to store something, and waits for no address. */
export async function getGeoCoords(): Promise<Position> {
  const before = bb.get('mapGeoString');
  const hasMoved = coordsToString(coords.disabled) !== before;
  const position = bb.get('mapGeoCoords') as Position;
  if (hasMoved) geoToAddress(position, true).catch(() => {});
  return position;
}

export const getGeoString = async (): Promise<string> => positionText(await getGeoCoords());
