import { getSetting } from './codes';
import { config } from './config';
import { current } from './current';

export type Properties = Record<string, unknown>;

const LONGEST_DATA = 1024;

const isOpen = (): boolean => !!config.telemetryConnection && getSetting('AppInsights').check('yes');

/** Only what the app reports goes out: what the service's package would collect by itself has addresses with passwords in them. */
async function connect() {
  const { ApplicationInsights } = await import('@microsoft/applicationinsights-web');
  const client = new ApplicationInsights({
    config: {
      connectionString: config.telemetryConnection,
      disableAjaxTracking: true,
      disableFetchTracking: true,
      disableExceptionTracking: true,
      disableCookiesUsage: true,
      featureOptIn: { sdkStats: { mode: 2 } },
      extensionConfig: { AppInsightsCfgSyncPlugin: { cfgUrl: '' } },
    },
  });
  client.loadAppInsights();
  client.addTelemetryInitializer(({ baseType }) => baseType !== 'PageviewPerformanceData');
  return client;
}

let connected: ReturnType<typeof connect> | undefined;

/** Nobody waits for it, and nobody misses an event that is lost. */
function report(work: (client: Awaited<ReturnType<typeof connect>>) => void): void {
  connected ??= connect();
  connected.then(work).catch(() => {});
}

const now = (): string => `${new Date().toISOString().slice(0, 19)}Z`;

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
  if (!isOpen()) return;
  const common = withCommon(properties);
  report((client) => client.trackEvent({ name: 'Tavu' }, common));
}

export function trackPageView(properties: Properties = {}): void {
  if (!isOpen()) return;
  const common = withCommon(properties);
  report((client) => client.trackPageView({ name: 'Tavu', uri: '', properties: common }));
}

/** Starts a timed event and answers its start time, to be handed to `stopTrackEvent` as `timestamp_UTC`. */
export function startTrackEvent(name: string): string | undefined {
  if (!isOpen()) return undefined;
  report((client) => client.startTrackEvent(name));
  return now();
}

export function stopTrackEvent(name: string, properties?: Properties): void {
  if (!isOpen()) return;
  const timed = properties && { timestamp_UTC: properties.timestamp_UTC || now() };
  const common = { ...withCommon(properties ?? {}), ...timed } as Record<string, string>;
  report((client) => client.stopTrackEvent(name, common));
}
