import '#core/maps/alerts'; // removes the geofences when the user signs out
import { MAX_TIMER_DELAY } from '#core/sync/requests/timers';
import { database } from '#database/database';
import { geofences } from '#device/maps/geofences';
import { event } from '#records/messages/event';
import { getSetting, isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { events } from '#session/events';

const MINUTE = 60_000;

let trackingTimer: ReturnType<typeof setTimeout> | undefined;

const stopTracking = (): void => clearTimeout(trackingTimer);

/** Restarts the timer that logs the device's position. Runs after each event, because events contain the position. */
export function resetGeoEvent(): void {
  stopTracking();
  if (!current.user.ccode) return;
  const minutes = Number.parseInt(getSetting('TrackingIntervalSetting').value, 10);
  if (!isSettingOn('EnableGPSTracking') || !(minutes > 0)) return;
  trackingTimer = setTimeout(event.autoEvent, Math.min(minutes * MINUTE + 1000, MAX_TIMER_DELAY));
}

let isServiceStarted = false;

/** Doesn't wait for the service, because the device may first ask the user for permission. */
export function startGeofences(): void {
  if (isServiceStarted || !geofences.service) return;
  isServiceStarted = true;
  geofences.service.initialize().catch(database.err('GeoFencing'));
}

events.on('eventLogged', resetGeoEvent);
events.on('settingSaved', resetGeoEvent);
events.on('sessionReset', stopTracking);
