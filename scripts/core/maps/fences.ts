import { database } from '#database/database';
import { type Geofence, type GeofenceService, geofences } from '#device/maps/geofences';
import { allowMaps } from './mapsApi';

/** A geofence: a circle that the device watches. When the crew enters or leaves this circle, `callback` is called. */
export interface FenceEntry {
  id: string;
  lat: number;
  lng: number;
  /** The radius in metres. */
  rad: number;
  /** What is reported (the transition): 1 for arriving, 2 for leaving, 3 for both. */
  trans: Geofence['transitionType'];
  title?: string;
  details?: string;
  /** Whether the geofence stays after it was crossed. Otherwise, it is removed then. */
  isStatic?: boolean;
  callback?(): void;
}

/** What happens when a geofence is crossed, by its id. The device only reports the id, and not the function. */
const handlers = new Map<string, () => void>();

/** Returns the device's service for geofences. It is undefined in a browser, and while the maps aren't loaded. */
const getService = (): GeofenceService | undefined => (allowMaps(true) ? geofences.service : undefined);

/**
 * Converts a geofence into the form that the device's service needs, where `rad` (the radius) and `trans` (whether
 * arriving, leaving or both are reported) have longer names. Adds the notification that the user gets when the crew
 * enters or leaves the area.
 */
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

/**
 * Stops watching these geofences. This works without maps and without a network, so that nobody is still tracked after
 * signing out in a basement.
 */
export function removeFences(ids: string[]): Promise<void> | undefined {
  for (const id of ids) handlers.delete(id);
  return geofences.service?.remove(ids);
}

export function removeAllFences(): Promise<void> | undefined {
  handlers.clear();
  return geofences.service?.removeAll();
}

/** From now on, runs the callback of each geofence that the crew enters or leaves. */
export function watchFences(): void {
  getService()?.onCrossed((crossed) => {
    for (const { id, isStatic } of crossed) {
      handlers.get(id)?.();
      if (!isStatic) removeFences([id])?.catch(database.err('GeoFencing'));
    }
  });
}
