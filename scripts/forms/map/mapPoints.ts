import { DEPOT } from '#core/maps/alerts';
import { pins } from '#core/maps/pins';
import { type MapPoint, UNNAMED_PLACE } from '#core/maps/points';
import { findAddressPosition, hasPosition } from '#core/maps/position';
import type { Pin, Position } from '#device/maps/provider';
import { bb } from '#session/bb';

/** A place with a known position, a name and a pin. */
export type PlacedPoint = MapPoint & Position & { name: string; pin: Pin };

/** Returns the depot. Its position is only known if a geofence was set around it. */
function getDepot(): MapPoint[] {
  const fence = bb.get('mapBranchGeoCoords');
  return fence ? [{ ...fence, name: DEPOT, address: bb.get('mapBranchAddressString'), pin: pins.office }] : [];
}

/** Looks up the position of an address. Rejects if it isn't found. */
async function addPosition(point: MapPoint): Promise<MapPoint> {
  if (!point.address) return point;
  const position = await findAddressPosition(point.address);
  if (!position) throw new Error('An address was not found.');
  return { ...point, ...position };
}

/**
 * Returns the depot and all places with a position. Rejects if an address isn't found. Otherwise, an address of the day
 * could be missing on the map without anybody noticing.
 */
export async function geocodePoints(points: readonly MapPoint[]): Promise<PlacedPoint[]> {
  const placedPoints = getDepot();
  // One after the other, because the map provider refuses many requests at once.
  for (const point of points) placedPoints.push(await addPosition(point));
  return placedPoints
    .filter(hasPosition)
    .map((point) => ({ ...point, name: point.name || UNNAMED_PLACE, pin: point.pin ?? pins.kdef }));
}

/** In degrees, about a hundred metres. */
const MARGIN = 0.001;

/**
 * Returns the positions that the map has to show. For a single place, these are two corners around it. Otherwise, the
 * map would zoom in so far that only its roof is visible.
 */
export function positionsToFit(points: readonly Position[]): Position[] {
  const [firstPoint] = points;
  const isOnePlace = firstPoint && points.every(({ lat, lng }) => lat === firstPoint.lat && lng === firstPoint.lng);
  if (!isOnePlace) return points.map(({ lat, lng }) => ({ lat, lng }));
  return [-MARGIN, MARGIN].map((offset) => ({ lat: firstPoint.lat + offset, lng: firstPoint.lng + offset }));
}
