import { DEPOT } from '#core/maps/alerts';
import { pins } from '#core/maps/pins';
import { type MapPoint, UNNAMED_PLACE } from '#core/maps/points';
import { hasPosition, locate } from '#core/maps/position';
import type { Pin, Position } from '#device/maps/provider';
import { bb } from '#session/bb';

export type PlacedPoint = MapPoint & Position & { name: string; pin: Pin };

/** Known only once its location alert was set. */
function depot(): MapPoint[] {
  const fence = bb.get('mapBranchGeoCoords');
  return fence ? [{ ...fence, name: DEPOT, address: bb.get('mapBranchAddressString'), pin: pins.office }] : [];
}

async function withPosition(point: MapPoint): Promise<MapPoint> {
  if (!point.address) return point;
  const position = await locate(point.address);
  if (!position) throw new Error('An address was not found.');
  return { ...point, ...position };
}

/** The depot, then the points that are somewhere. Rejects when an address is unknown: a stop must not go missing unseen. */
export async function geocodePoints(points: readonly MapPoint[]): Promise<PlacedPoint[]> {
  const found = depot();
  // One by one: the geocoder refuses a burst.
  for (const point of points) found.push(await withPosition(point));
  return found
    .filter(hasPosition)
    .map((point) => ({ ...point, name: point.name || UNNAMED_PLACE, pin: point.pin ?? pins.kdef }));
}

const MARGIN = 0.001;

/** What the view has to hold. One place alone gets its neighbourhood, or the map would show a single roof. */
export function positionsToFit(points: readonly Position[]): Position[] {
  const [first] = points;
  const isOnePlace = first && points.every(({ lat, lng }) => lat === first.lat && lng === first.lng);
  if (!isOnePlace) return points.map(({ lat, lng }) => ({ lat, lng }));
  return [-MARGIN, MARGIN].map((away) => ({ lat: first.lat + away, lng: first.lng + away }));
}
