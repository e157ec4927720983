import { navigate } from '#core/navigation/navigate';
import { message } from '#core/view/dialogs/message';
import { mapsApp } from '#device/maps/mapsApp';
import type { Pin, Position } from '#device/maps/provider';
import { bb } from '#session/bb';
import { allowMaps } from './mapsApi';
import { detectPin } from './pins';
import { formatPosition, hasPosition, parsePosition } from './position';

/** If there is an address, the position isn't used. */
export interface MapPoint extends Partial<Position> {
  name?: string;
  /** On one line, with ", " between its parts. */
  address?: string;
  pin?: Pin;
}

declare module '#session/bb' {
  /** The places that the map page shows when it opens, such as `mapAddress`. */
  interface BlackboardValues extends Record<`map${MapKind}`, readonly MapPoint[]> {}
}

type MapKind = 'Address' | 'Geolocation' | 'Multi';

/** The places to show, or the tap on a button whose data attributes "desc" and "value" describe the place. */
type PointsOrTap = readonly MapPoint[] | Event;

export const UNNAMED_PLACE = 'Location';

/** Returns an empty text if the place has neither an address nor a position. */
export const formatPlace = (point: MapPoint): string =>
  point.address || (hasPosition(point) ? formatPosition(point) : '');

function createPoint(kind: MapKind, { desc, value = '' }: DOMStringMap = {}): MapPoint {
  const name = desc || UNNAMED_PLACE;
  const point = { name, pin: detectPin(name) };
  if (kind === 'Address') return { ...point, address: value };
  return kind === 'Geolocation' ? { ...point, lat: 0, lng: 0, ...parsePosition(value) } : point;
}

function toPoints(kind: MapKind, pointsOrTap: PointsOrTap): readonly MapPoint[] {
  if (!(pointsOrTap instanceof Event)) return pointsOrTap.length ? pointsOrTap : [createPoint(kind)];
  pointsOrTap.preventDefault();
  return [createPoint(kind, (pointsOrTap.currentTarget as HTMLElement | null)?.dataset)];
}

export const createMapOpener =
  (kind: MapKind) =>
  (pointsOrTap?: PointsOrTap): void => {
    if (!allowMaps() || !pointsOrTap) return;
    bb.set(`map${kind}`, toPoints(kind, pointsOrTap));
    void navigate.toPage(`map.html?type=${kind}`);
  };

export function openDirections(location: string): void {
  try {
    if (mapsApp.canNavigate()) mapsApp.navigate(location);
    else void message.alert("The navigation plugin isn't loaded.");
  } catch (error) {
    void message.alert('Navigation error.\n %1', { params: error instanceof Error ? error.message : String(error) });
  }
}
