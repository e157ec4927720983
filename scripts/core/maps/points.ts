import { navigate } from '#core/navigation/navigate';
import { message } from '#core/view/dialogs/message';
import { mapsApp } from '#device/maps/mapsApp';
import type { Pin, Position } from '#device/maps/provider';
import { bb } from '#session/bb';
import { allowMaps } from './mapsApi';
import { detectPin } from './pins';
import { formatPosition, hasPosition, parsePosition } from './position';

/** A place for the map screen. Its address counts before its position. */
export interface MapPoint extends Partial<Position> {
  name?: string;
  /** On one line, with ", " between its parts. */
  address?: string;
  pin?: Pin;
}

declare module '#session/bb' {
  interface BlackboardValues extends Record<`map${MapKind}`, readonly MapPoint[]> {}
}

type MapKind = 'Address' | 'Geolocation' | 'Multi';

/** Points, or the tap on a button that has the data values "desc" and "value". */
type Wanted = readonly MapPoint[] | Event;

export const UNNAMED_PLACE = 'Location';

/** The point as other programs are told of it; empty when it is nowhere. */
export const formatPlace = (point: MapPoint): string =>
  point.address || (hasPosition(point) ? formatPosition(point) : '');

function pointOf(kind: MapKind, { desc, value = '' }: DOMStringMap = {}): MapPoint {
  const name = desc || UNNAMED_PLACE;
  const point = { name, pin: detectPin(name) };
  if (kind === 'Address') return { ...point, address: value };
  return kind === 'Geolocation' ? { ...point, lat: 0, lng: 0, ...parsePosition(value) } : point;
}

function pointsOf(kind: MapKind, wanted: Wanted): readonly MapPoint[] {
  if (!(wanted instanceof Event)) return wanted.length ? wanted : [pointOf(kind)];
  wanted.preventDefault();
  return [pointOf(kind, (wanted.currentTarget as HTMLElement | null)?.dataset)];
}

export const createMapLoader =
  (kind: MapKind) =>
  (wanted?: Wanted): void => {
    if (!allowMaps() || !wanted) return;
    bb.set(`map${kind}`, pointsOf(kind, wanted));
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
