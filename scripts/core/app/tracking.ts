import '#core/maps/alerts';
import { MAX_TIMER_DELAY } from '#core/sync/requests/timers';
import { database } from '#database/database';
import { geofences } from '#device/maps/geofences';
import { event } from '#records/messages/event';
import { getSetting, isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { events } from '#session/events';

const MINUTE = 60_000;

let timer: ReturnType<typeof setTimeout> | undefined;

const stop = (): void => clearTimeout(timer);

/** Where the office tracks its crews, an event says where the device is whenever nothing was logged for so many minutes. */
export function resetGeoEvent(): void {
  stop();
  if (!current.user.ccode) return;
  const minutes = Number.parseInt(getSetting('TrackingIntervalSetting').value, 10);
  if (!isSettingOn('EnableGPSTracking') || !(minutes > 0)) return;
  timer = setTimeout(event.autoEvent, Math.min(minutes * MINUTE + 1000, MAX_TIMER_DELAY));
}

let hasGeofences = false;

/** Once in a run, and without holding up the start: the device may ask its user for permission. */
export function startGeofences(): void {
  if (hasGeofences || !geofences.service) return;
  hasGeofences = true;
  geofences.service.initialize().catch(database.err('GeoFencing'));
}

events.on('eventLogged', resetGeoEvent);
events.on('settingSaved', resetGeoEvent);
events.on('sessionReset', stop);
