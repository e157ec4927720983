/** A circle that the device watches, also while the app sleeps. */
export interface Geofence {
  id: string;
  latitude: number;
  longitude: number;
  /** Metres. */
  radius: number;
  /** 1 entering, 2 leaving, 3 both. */
  transitionType: 1 | 2 | 3;
  isStatic: boolean;
  onTransition(): void;
  notification: { title: string; text: string; openAppOnClick: boolean; vibration: number[] };
}

/** What outlives the app of a geofence: its handler does not. */
type KeptGeofence = Omit<Geofence, 'onTransition'>;

export interface GeofenceService {
  initialize(): Promise<void>;
  addOrUpdate(fences: Geofence[]): Promise<void>;
  getWatched(): Promise<KeptGeofence[]>;
  remove(ids: string[]): Promise<void>;
  removeAll(): Promise<void>;
  /** There is one handler: the last one given. */
  onCrossed(handler: (crossed: KeptGeofence[]) => void): void;
}

/** No browser has geofences. A phone app that brings the service puts it here before the start. */
export const geofences: { service?: GeofenceService } = {};
