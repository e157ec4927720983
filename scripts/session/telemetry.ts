import { getSetting } from './codes';
import { config } from './config';
import { current } from './current';

/*
 * Reports to the office how the app is used, if the office wants that. The events are sent to Application Insights, a
 * service of Microsoft.
 */

export type Properties = Record<string, unknown>;

const MAX_DATA_LENGTH = 1024;

const isEnabled = (): boolean => !!config.telemetryConnection && getSetting('AppInsights').check('yes');

/** Turns off the automatic reports of requests and errors, because the addresses of requests contain passwords. */
async function createClient() {
  const { ApplicationInsights } = await import('@microsoft/applicationinsights-web');
  const client = new ApplicationInsights({
    config: {
      connectionString: config.telemetryConnection,
      disableAjaxTracking: true,
      disableFetchTracking: true,
      disableExceptionTracking: true,
      disableCookiesUsage: true,
      featureOptIn: { sdkStats: { mode: 2 } }, // turns off the statistics about the client itself
      extensionConfig: { AppInsightsCfgSyncPlugin: { cfgUrl: '' } },
    },
  });
  client.loadAppInsights();
  client.addTelemetryInitializer(({ baseType }) => baseType !== 'PageviewPerformanceData');
  return client;
}

let clientPromise: ReturnType<typeof createClient> | undefined;

/** If this fails, the event is lost. */
function sendInBackground(send: (client: Awaited<ReturnType<typeof createClient>>) => void): void {
  clientPromise ??= createClient();
  clientPromise.then(send).catch(() => {});
}

/** Such as "2024-03-05T09:30:00Z". */
const formatNow = (): string => `${new Date().toISOString().slice(0, 19)}Z`;

function addCommonProperties(properties: Properties): Properties {
  if (typeof properties.data === 'string') properties.data = properties.data.slice(0, MAX_DATA_LENGTH);
  const { ccode: userCode } = current.user;
  return {
    ...(userCode && { user: userCode }),
    ...(current.companyCode && { companyCode: current.companyCode }),
    ...properties,
    ...current.platform,
  };
}

export function trackEvent(properties: Properties = {}): void {
  if (!isEnabled()) return;
  const allProperties = addCommonProperties(properties);
  sendInBackground((client) => client.trackEvent({ name: 'Tavu' }, allProperties));
}

export function trackPageView(properties: Properties = {}): void {
  if (!isEnabled()) return;
  const allProperties = addCommonProperties(properties);
  sendInBackground((client) => client.trackPageView({ name: 'Tavu', uri: '', properties: allProperties }));
}

/** Returns the start time, which the caller passes to `stopTrackEvent` as `timestamp_UTC`. */
export function startTrackEvent(name: string): string | undefined {
  if (!isEnabled()) return undefined;
  sendInBackground((client) => client.startTrackEvent(name));
  return formatNow();
}

export function stopTrackEvent(name: string, properties?: Properties): void {
  if (!isEnabled()) return;
  const startTime = properties && { timestamp_UTC: properties.timestamp_UTC || formatNow() };
  const allProperties = { ...addCommonProperties(properties ?? {}), ...startTime } as Record<string, string>;
  sendInBackground((client) => client.stopTrackEvent(name, allProperties));
}
