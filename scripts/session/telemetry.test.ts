/*
 * Checks which events reach Application Insights and with what data, using a fake in place of the
 * library. The switch is a setting of the office, and the address is in `config`. Events arrive
 * with a delay, so the tests wait for a call before they compare.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { fillCodes } from './codes.fixture';
import { config } from './config';
import { current } from './current';
import { blankRow, type ReferenceRow } from './rows';
import { startTrackEvent, stopTrackEvent, trackEvent } from './telemetry';

const sendEvent = vi.fn();
// Vitest moves this call above the imports. That works because `sendEvent` is only read when an
// instance is created.
vi.mock('@microsoft/applicationinsights-web', () => ({
  ApplicationInsights: class {
    loadAppInsights() {}
    addTelemetryInitializer() {}
    trackEvent = sendEvent;
    startTrackEvent = sendEvent;
    stopTrackEvent = sendEvent;
  },
}));

const setTelemetrySetting = (cvalue: string) =>
  fillCodes([blankRow<ReferenceRow>({ ctype: 'Setting', ccode: 'AppInsights', cvalue })]);

beforeEach(() => {
  // A call left from the previous test would end the wait at once.
  sendEvent.mockReset();
  config.telemetryConnection = 'InstrumentationKey=1';
  current.platform = { version: '1.0', platform: 'ios' };
  current.user = blankRow<ReferenceRow>({ ccode: 'JOHN' });
});

it('sends no events unless the office has switched them on and the installation has an address for them', async () => {
  setTelemetrySetting('no');
  expect(startTrackEvent('Tavu-Login')).toBeUndefined();
  stopTrackEvent('Tavu-Login');
  trackEvent({ event: 'deviceready' });
  setTelemetrySetting(' YES ');
  config.telemetryConnection = '';
  trackEvent({ event: 'deviceready' });
  config.telemetryConnection = 'InstrumentationKey=1';
  // Only this event meets both conditions. The comparison includes the number of calls, so an
  // earlier event that slipped through would fail it.
  trackEvent({ event: 'last' });
  await vi.waitUntil(() => sendEvent.mock.calls.length);
  expect(sendEvent.mock.calls).toMatchObject([[{ name: 'Tavu' }, { event: 'last' }]]);
});

it('adds the user and the version of the app to each event, and shortens long data', async () => {
  setTelemetrySetting(' YES ');
  // The event's own version "9" gives way to "1.0", but its user "ANN" is kept instead of "JOHN".
  trackEvent({ event: 'x', data: 'a'.repeat(2000), version: '9', user: 'ANN' });
  await vi.waitUntil(() => sendEvent.mock.calls.length);
  expect(sendEvent).toHaveBeenCalledWith(
    { name: 'Tavu' },
    { event: 'x', version: '1.0', platform: 'ios', user: 'ANN', data: 'a'.repeat(1024) },
  );
});
