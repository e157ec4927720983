import { database } from '#database/database';
import { type Geofence, type GeofenceService, geofences } from '#device/maps/geofences';
import { allowMaps } from './mapsApi';

export interface FenceEntry {
  id: string;
  lat: number;
  lng: number;
  /** Metres. */
  rad: number;
  /** 1 arriving, 2 leaving, 3 both. */
  trans: Geofence['transitionType'];
  title?: string;
  details?: string;
  /** Stays after it was crossed. */
  isStatic?: boolean;
  callback?(): void;
}

/** The device hands back a crossed geofence without its handler. */
const handlers = new Map<string, () => void>();

const available = (): GeofenceService | undefined => (allowMaps(true) ? geofences.service : undefined);

const geofenceOf = (entry: FenceEntry): Geofence => ({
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
  const service = available();
  if (!service) return undefined;
  const fences = entries.map(geofenceOf);
  for (const { id, onTransition } of fences) handlers.set(id, onTransition);
  return service.addOrUpdate(fences);
}

export const getFences = () => available()?.getWatched();

/** Removing needs neither map nor network: nobody stays watched because he logged out in a cellar. */
export function removeFences(ids: string[]): Promise<void> | undefined {
  for (const id of ids) handlers.delete(id);
  return geofences.service?.remove(ids);
}

export function removeAllFences(): Promise<void> | undefined {
  handlers.clear();
  return geofences.service?.removeAll();
}

export function watchFences(): void {
  available()?.onCrossed((crossed) => {
    for (const { id, isStatic } of crossed) {
      handlers.get(id)?.();
      if (!isStatic) removeFences([id])?.catch(database.err('GeoFencing'));
    }
  });
}
