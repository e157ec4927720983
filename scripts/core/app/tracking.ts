import { LONGEST_TIMER } from '#core/sync/requests/timers';
import { event } from '#records/messages/event';
import { getSetting } from '#session/codes';
import { events } from '#session/events';

const MINUTE = 60_000;

let timer: ReturnType<typeof setTimeout> | undefined;

const stop = (): void => clearTimeout(timer);

/** Where the office tracks its crews, an event says where the device is whenever nothing was logged for so many minutes. */
export function resetGeoEvent(): void {
  stop();
  const minutes = Number.parseInt(getSetting('TrackingIntervalSetting').value, 10);
  if (getSetting('EnableGPSTracking').value !== 'Yes' || !(minutes > 0)) return;
  timer = setTimeout(event.autoEvent, Math.min(minutes * MINUTE + 1000, LONGEST_TIMER));
}

events.on('eventLogged', resetGeoEvent);
events.on('sessionReset', stop);
