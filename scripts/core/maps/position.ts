import { mapProvider } from '#device/maps/google';
import type { GeocodeResult, Position } from '#device/maps/provider';

export const formatPosition = ({ lat, lng }: Position): string => `${lat},${lng}`;

/** "-1,-1" means that positioning is off, and "0,0" that no position was found. */
const isUnknown = ({ lat, lng }: Position): boolean => lat === lng && (lat === 0 || lat === -1);

/** Returns undefined if the coordinates are invalid, or stand for no position. */
export function parsePosition(text = ''): Position | undefined {
  const parts = text.split(',').map(Number.parseFloat);
  const [lat = 0, lng = 0] = parts;
  return parts.length === 2 && parts.every(Number.isFinite) && !isUnknown({ lat, lng }) ? { lat, lng } : undefined;
}

export const hasPosition = <T extends Partial<Position>>(point?: T): point is T & Position =>
  !!point?.lat && !!point.lng && !isUnknown({ lat: point.lat, lng: point.lng });

/** Returns the address itself if it isn't found. */
export async function geocodeAddress(address: string): Promise<GeocodeResult[] | string> {
  const results = await mapProvider.geocode(address);
  return results.length ? results : address;
}

export async function findAddressPosition(address: string): Promise<Position | undefined> {
  const results = await geocodeAddress(address);
  return typeof results === 'string' ? undefined : results[0]?.geometry.location;
}
