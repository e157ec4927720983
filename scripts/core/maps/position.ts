import { mapProvider } from '#device/maps/google';
import type { GeocodeResult, Position } from '#device/maps/provider';

export const formatPosition = ({ lat, lng }: Position): string => `${lat},${lng}`;

const isDummy = ({ lat, lng }: Position): boolean => lat === lng && (lat === 0 || lat === -1);

/** The place that a text such as "51.5,-0.12" names; none for a broken text, or one that says "no position". */
export function parsePosition(text = ''): Position | undefined {
  const parts = text.split(',').map(Number.parseFloat);
  const [lat = 0, lng = 0] = parts;
  return parts.length === 2 && parts.every(Number.isFinite) && !isDummy({ lat, lng }) ? { lat, lng } : undefined;
}

/** Whether it has a position that is worth showing, or asking about. */
export const hasPosition = <T extends Partial<Position>>(point?: T): point is T & Position =>
  !!point?.lat && !!point.lng && !isDummy({ lat: point.lat, lng: point.lng });

/** What the geocoder found, or the address itself when it found nothing. */
export async function geocodeAddress(address: string): Promise<GeocodeResult[] | string> {
  const results = await mapProvider.geocode(address);
  return results.length ? results : address;
}

export async function locate(address: string): Promise<Position | undefined> {
  const answer = await geocodeAddress(address);
  return typeof answer === 'string' ? undefined : answer[0]?.geometry.location;
}
