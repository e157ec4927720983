import { beforeEach, expect, it, vi } from 'vitest';
import { http } from '#device/http';
import { fillCodes } from './codes.fixture';
import { config } from './config';
import { current } from './current';
import { blankRow, type CodeRow } from './rows';
import { startTrackEvent, stopTrackEvent, trackEvent } from './telemetry';

const send = vi.spyOn(http, 'send');
const sent = () => send.mock.calls.map(([{ body }]) => JSON.parse(String(body ?? '')));
const gate = (cvalue: string) => fillCodes([blankRow<CodeRow>({ ctype: 'Setting', ccode: 'AppInsights', cvalue })]);

beforeEach(() => {
  send.mockReset().mockRejectedValue(new Error('no network'));
  config.telemetryUrl = 'https://usage.example';
  current.platform = { version: '1.0', platform: 'ios' };
  current.user = blankRow<CodeRow>({ ccode: 'JOHN' });
});

it('sends nothing while the office has not asked for it', () => {
  gate('no');
  expect(startTrackEvent('Tavu-Login')).toBeUndefined();
  stopTrackEvent('Tavu-Login');
  trackEvent({ event: 'deviceready' });
  gate(' YES ');
  config.telemetryUrl = '';
  trackEvent({ event: 'deviceready' });
  expect(send).not.toHaveBeenCalled();
});

it('says who and what version, and cuts long data', () => {
  gate(' YES ');
  const loop: Record<string, unknown> = {};
  loop.loop = loop;
  trackEvent(loop);
  trackEvent({ event: 'x', data: 'a'.repeat(2000), version: '9', user: 'ANN' });
  expect(sent()).toHaveLength(1);
  expect(sent()[0]).toMatchObject({ name: 'Tavu', properties: { event: 'x', version: '1.0', user: 'ANN' } });
  expect(sent()[0].properties.data).toHaveLength(1024);
});
