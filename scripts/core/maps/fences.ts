import { database } from '#database/database';
import { type Geofence, type GeofenceService, geofences } from '#device/maps/geofences';
import { allowMaps } from './mapsApi';

export interface FenceEntry {
  id: string;
  lat: number;
  lng: number;
  /** In metres. */
  rad: number;
  /** Reports when the crew arrives (1), leaves (2), or both (3). */
  trans: Geofence['transitionType'];
  title?: string;
  details?: string;
  /** The geofence stays after it was crossed. */
  isStatic?: boolean;
  callback?(): void;
}

/** The device only reports the ID of a crossed geofence, and not its callback. */
const handlers = new Map<string, () => void>();

/** Undefined in a browser, without a network, and while the maps aren't loaded. */
const getService = (): GeofenceService | undefined => (allowMaps(true) ? geofences.service : undefined);

const createGeofence = (entry: FenceEntry): Geofence => ({
  id: entry.id,
  latitude: entry.lat,
  longitude: entry.lng,
  radius: entry.rad,
  transitionType: entry.trans,
  isStatic: entry.isStatic === true,
  onTransition: entry.callback ?? (() => {}),
  notification: {
    title: entry.title || 'Location Alert Triggered',
    text: entry.details ?? '',
    openAppOnClick: true,
    vibration: [500, 500, 500, 500, 500],
  },
});

export function addFences(entries: readonly FenceEntry[]): Promise<void> | undefined {
  const service = getService();
  if (!service) return undefined;
  const fences = entries.map(createGeofence);
  for (const { id, onTransition } of fences) handlers.set(id, onTransition);
  return service.addOrUpdate(fences);
}

export const getFences = () => getService()?.getWatched();

/** This works without maps and without a network, so that nobody is still tracked after signing out in a basement. */
export function removeFences(ids: string[]): Promise<void> | undefined {
  for (const id of ids) handlers.delete(id);
  return geofences.service?.remove(ids);
}

export function removeAllFences(): Promise<void> | undefined {
  handlers.clear();
  return geofences.service?.removeAll();
}

export function watchFences(): void {
  getService()?.onCrossed((crossed) => {
    for (const { id, isStatic } of crossed) {
      handlers.get(id)?.();
      if (!isStatic) removeFences([id])?.catch(database.err('GeoFencing'));
    }
  });
}
