import { DEPOT } from '#core/maps/alerts';
import { pins } from '#core/maps/pins';
import { type MapPoint, UNNAMED_PLACE } from '#core/maps/points';
import { findAddressPosition, hasPosition } from '#core/maps/position';
import type { Pin, Position } from '#device/maps/provider';
import { bb } from '#session/bb';

export type PlacedPoint = MapPoint & Position & { name: string; pin: Pin };

/** Empty if the depot has no geofence, and so no known position. */
function getDepotPoints(): MapPoint[] {
  const fence = bb.get('mapBranchGeoCoords');
  return fence ? [{ ...fence, name: DEPOT, address: bb.get('mapBranchAddressString'), pin: pins.office }] : [];
}

async function addPosition(point: MapPoint): Promise<MapPoint> {
  if (!point.address) return point;
  const position = await findAddressPosition(point.address);
  if (!position) throw new Error('An address was not found.');
  return { ...point, ...position };
}

/**
 * Also returns the depot. Throws an error if an address isn't found. Otherwise, nobody would notice that a place is
 * missing on the map.
 */
export async function geocodePoints(points: readonly MapPoint[]): Promise<PlacedPoint[]> {
  const placedPoints = getDepotPoints();
  // Find one position after the other, because the map provider refuses many requests at once.
  for (const point of points) placedPoints.push(await addPosition(point));
  return placedPoints
    .filter(hasPosition)
    .map((point) => ({ ...point, name: point.name || UNNAMED_PLACE, pin: point.pin ?? pins.kdef }));
}

/** In degrees, about a hundred metres. */
const MARGIN = 0.001;

/**
 * For a single place, returns two corners of the area around the place. Otherwise, only the roof of the house would be
 * visible.
 */
export function positionsToFit(points: readonly Position[]): Position[] {
  const [firstPoint] = points;
  const isOnePlace = firstPoint && points.every(({ lat, lng }) => lat === firstPoint.lat && lng === firstPoint.lng);
  if (!isOnePlace) return points.map(({ lat, lng }) => ({ lat, lng }));
  return [-MARGIN, MARGIN].map((offset) => ({ lat: firstPoint.lat + offset, lng: firstPoint.lng + offset }));
}
