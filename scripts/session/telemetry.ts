import { http } from '#device/http';
import { getSetting } from './codes';
import { config } from './config';
import { current } from './current';

export type Properties = Record<string, unknown>;

const LONGEST_DATA = 1024;

const started = new Map<string, number>();

const isOpen = (): boolean => !!config.telemetryUrl && getSetting('AppInsights').check('yes');

const now = (): string => `${new Date().toISOString().slice(0, 19)}Z`;

/** Sent and forgotten: the crew's work never waits for it, and never fails with it. */
async function send(kind: 'event' | 'pageView' | 'timedEvent', name: string, properties: Properties): Promise<void> {
  try {
    const body = JSON.stringify({ kind, name, time: new Date().toISOString(), properties });
    await http.send({ url: config.telemetryUrl, body, contentType: 'application/json', timeout: 10_000 });
  } catch {
    // Without a network the event is lost, and nobody misses it.
  }
}

function withCommon(properties: Properties): Properties {
  if (typeof properties.data === 'string') properties.data = properties.data.slice(0, LONGEST_DATA);
  const { ccode } = current.user;
  return {
    ...(ccode && { user: ccode }),
    ...(current.companyCode && { companyCode: current.companyCode }),
    ...properties,
    ...current.platform,
  };
}

export function trackEvent(properties: Properties = {}): void {
  if (isOpen()) send('event', 'Tavu', withCommon(properties));
}

export function trackPageView(properties: Properties = {}): void {
  if (isOpen()) send('pageView', 'Tavu', withCommon(properties));
}

/** Starts a timed event and answers its start time, to be handed to `stopTrackEvent` as `timestamp_UTC`. */
export function startTrackEvent(name: string): string | undefined {
  if (!isOpen()) return undefined;
  started.set(name, Date.now());
  return now();
}

export function stopTrackEvent(name: string, properties?: Properties): void {
  const start = started.get(name);
  if (!isOpen() || start === undefined) return;
  started.delete(name);
  const duration = Date.now() - start;
  const timed = properties && { timestamp_UTC: properties.timestamp_UTC || now() };
  send('timedEvent', name, { ...withCommon(properties ?? {}), ...timed, duration });
}
