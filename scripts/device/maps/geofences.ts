/** A circle on the map. The device reports when it enters or leaves the circle, even while the app is closed. */
export interface Geofence {
  id: string;
  latitude: number;
  longitude: number;
  /** In metres. */
  radius: number;
  /** What is reported: 1 when the device enters the circle, 2 when it leaves, 3 both. */
  transitionType: 1 | 2 | 3;
  isStatic: boolean;
  onTransition(): void;
  notification: { title: string; text: string; openAppOnClick: boolean; vibration: number[] };
}

/** A geofence as the device stores it. The function `onTransition` is lost when the app ends. */
type StoredGeofence = Omit<Geofence, 'onTransition'>;

export interface GeofenceService {
  initialize(): Promise<void>;
  addOrUpdate(fences: Geofence[]): Promise<void>;
  getWatched(): Promise<StoredGeofence[]>;
  remove(ids: string[]): Promise<void>;
  removeAll(): Promise<void>;
  /** Replaces the last handler. */
  onCrossed(handler: (crossed: StoredGeofence[]) => void): void;
}

/** Browsers have no geofences. A phone app that has them sets the `service` before the start. */
export const geofences: { service?: GeofenceService } = {};
