import { database } from '#database/database';
import type { Position } from '#device/maps/provider';
import { code } from '#records/codes/code';
import { removal } from '#records/jobs/removal';
import { event } from '#records/messages/event';
import type { EventLevel } from '#records/messages/eventTable';
import { bb } from '#session/bb';
import { getBuffer, getSetting, isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { events } from '#session/events';
import { plainStrings } from '#values/text/strings';
import { addFences, type FenceEntry, removeAllFences, watchFences } from './fences';
import { locate } from './position';

/** A place whose arrivals and departures are logged. */
interface Fence extends Position {
  name: string;
  /** Metres. */
  rad: number;
}

export const DEPOT = 'Depot';
const USUAL_RADIUS = 200;

/** What the geocoder answers after a logout, or after the next registration began, is nobody's any more. */
let round = 0;

const oneLine = (...parts: string[]): string => plainStrings.arrayToString(', ', parts);

function radius(): number {
  const metres = Number.parseInt(getSetting('LocationAlertRadius').value, 10);
  return Number.isNaN(metres) ? USUAL_RADIUS : metres;
}

export async function fenceEvent(_fence: Fence, eventType: string): Promise<void> {
  try {
    const [update] = await code.getByCode('Status Update', eventType);
    await event.add({ ...event.wrapper(false), brief: eventType, level: (update?.cdefault || '2') as EventLevel });
  } catch (error) {
    code.err(error);
  }
}

function entriesOf(fence: Fence): FenceEntry[] {
  const { name, ...circle } = fence;
  const entry = (id: string, trans: 1 | 2, title: string) => {
    return { ...circle, id, trans, title, isStatic: true, callback: () => void fenceEvent(fence, title) };
  };
  return [entry(`Arrive${name}`, 1, `Arriving at ${name}`), entry(`Depart${name}`, 2, `Departing ${name}`)];
}

async function fenceIn(name: string, address: string, asked: number): Promise<void> {
  const centre = address && asked === round && (await locate(address));
  if (!centre || asked !== round) return;
  const fence = { name, ...centre, rad: radius() };
  if (name === DEPOT) bb.set('mapBranchGeoCoords', fence);
  await addFences(entriesOf(fence));
}

async function fenceDepot(asked: number): Promise<void> {
  if (!isSettingOn('SetBranchLocationAlert') || !current.user.cbranch) return;
  const { cadd1, cadd2, csuburb, cpost } = getBuffer('Branch', current.user.cbranch).record;
  const address = oneLine(cadd1, cadd2, csuburb, cpost);
  bb.set('mapBranchAddressString', address);
  await fenceIn(DEPOT, address, asked);
}

async function fenceJobs(asked: number): Promise<void> {
  if (!isSettingOn('SetJobLocationAlert') || !current.user.ccode) return;
  const { start, end } = removal.wrapper('today');
  const [uplifts, deliveries] = await Promise.all([
    removal.get({ start, end, dateField: 'rdtupliftiso' }),
    removal.get({ start, end, dateField: 'rdtdeliveryfromiso' }),
  ]);
  const fence = (name: string, ...address: string[]) =>
    void fenceIn(name, oneLine(...address), asked).catch(database.err('GeoFencing'));
  for (const job of uplifts)
    fence(`Uplift (${job.rnumber})`, job.rfadd1, job.rfadd2, job.rfsub, job.rfcountry, job.rfpost);
  for (const job of deliveries)
    fence(`Delivery (${job.rnumber})`, job.rtadd1, job.rtadd2, job.rtsub, job.rtcountry, job.rtpost);
}

/** Starts a round with no fence at all. */
function clear(): number {
  removeAllFences()?.catch(database.err('GeoFencing'));
  return ++round;
}

/** Fences in the depot and today's addresses, as the settings say. Needs the maps: ask `allowMaps` first. */
export async function initFences(): Promise<void> {
  const asked = clear();
  await Promise.all([fenceDepot(asked), fenceJobs(asked)]);
  watchFences();
}

events.on('sessionEnded', clear);

declare module '#session/bb' {
  interface BlackboardValues {
    mapBranchGeoCoords: { name: string; lat: number; lng: number; rad: number };
    mapBranchAddressString: string;
  }
}
