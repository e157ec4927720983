import { beforeEach, expect, it, vi } from 'vitest';
import { fillCodes } from './codes.fixture';
import { config } from './config';
import { current } from './current';
import { blankRow, type CodeRow } from './rows';
import { startTrackEvent, stopTrackEvent, trackEvent } from './telemetry';

const sent = vi.fn();
vi.mock('@microsoft/applicationinsights-web', () => ({
  ApplicationInsights: class {
    loadAppInsights() {}
    addTelemetryInitializer() {}
    trackEvent = sent;
    startTrackEvent = sent;
    stopTrackEvent = sent;
  },
}));

const gate = (cvalue: string) => fillCodes([blankRow<CodeRow>({ ctype: 'Setting', ccode: 'AppInsights', cvalue })]);

beforeEach(() => {
  sent.mockReset();
  config.telemetryConnection = 'InstrumentationKey=1';
  current.platform = { version: '1.0', platform: 'ios' };
  current.user = blankRow<CodeRow>({ ccode: 'JOHN' });
});

it('sends nothing while the office has not asked for it', async () => {
  gate('no');
  expect(startTrackEvent('Tavu-Login')).toBeUndefined();
  stopTrackEvent('Tavu-Login');
  trackEvent({ event: 'deviceready' });
  gate(' YES ');
  config.telemetryConnection = '';
  trackEvent({ event: 'deviceready' });
  config.telemetryConnection = 'InstrumentationKey=1';
  trackEvent({ event: 'last' });
  await vi.waitUntil(() => sent.mock.calls.length);
  expect(sent.mock.calls).toMatchObject([[{ name: 'Tavu' }, { event: 'last' }]]);
});

it('says who and what version, and cuts long data', async () => {
  gate(' YES ');
  trackEvent({ event: 'x', data: 'a'.repeat(2000), version: '9', user: 'ANN' });
  await vi.waitUntil(() => sent.mock.calls.length);
  expect(sent).toHaveBeenCalledWith(
    { name: 'Tavu' },
    { event: 'x', version: '1.0', platform: 'ios', user: 'ANN', data: 'a'.repeat(1024) },
  );
});
