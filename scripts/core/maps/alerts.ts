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
import { findAddressPosition } from './position';

/*
 * A geofence is a circle around an address. The device notices when the crew enters or leaves this circle, also while
 * the app is in the background. The app then logs an event for the office, such as "Arriving at Depot".
 */

interface Fence extends Position {
  name: string;
  /** The radius in metres. */
  rad: number;
}

export const DEPOT = 'Depot';
const DEFAULT_RADIUS = 200;

/**
 * Increases with each setup, and when the user signs out. Finding the position of an address takes time. If the number
 * has changed meanwhile, the position isn't used.
 */
let latestSetupNumber = 0;

const formatAddress = (...parts: string[]): string => plainStrings.arrayToString(', ', parts);

function getRadius(): number {
  const metres = Number.parseInt(getSetting('LocationAlertRadius').value, 10);
  return Number.isNaN(metres) ? DEFAULT_RADIUS : metres;
}

/** The office sets the level of each kind of event. The default "2" is medium. */
export async function fenceEvent(_fence: Fence, eventType: string): Promise<void> {
  try {
    const [eventSettings] = await code.getByCode('Status Update', eventType);
    const level = (eventSettings?.cdefault || '2') as EventLevel;
    const isOfJob = false;
    await event.add({ ...event.wrapper(isOfJob), brief: eventType, level });
  } catch (error) {
    code.err(error);
  }
}

/** Arriving and departing are logged as different events. */
function createFenceEntries(fence: Fence): FenceEntry[] {
  const { name, ...circle } = fence;
  const createEntry = (id: string, trans: 1 | 2, title: string) => {
    return { ...circle, id, trans, title, isStatic: true, callback: () => void fenceEvent(fence, title) };
  };
  return [createEntry(`Arrive${name}`, 1, `Arriving at ${name}`), createEntry(`Depart${name}`, 2, `Departing ${name}`)];
}

async function addFenceAround(name: string, address: string, setupNumber: number): Promise<void> {
  const isSuperseded = () => setupNumber !== latestSetupNumber;
  const centre = address && !isSuperseded() && (await findAddressPosition(address));
  if (!centre || isSuperseded()) return;
  const fence = { name, ...centre, rad: getRadius() };
  if (name === DEPOT) bb.set('mapBranchGeoCoords', fence);
  await addFences(createFenceEntries(fence));
}

async function addDepotFence(setupNumber: number): Promise<void> {
  const { cbranch: branchCode } = current.user;
  if (!isSettingOn('SetBranchLocationAlert') || !branchCode) return;
  const { record: branch } = getBuffer('Branch', branchCode);
  const address = formatAddress(branch.cadd1, branch.cadd2, branch.csuburb, branch.cpost);
  bb.set('mapBranchAddressString', address);
  await addFenceAround(DEPOT, address, setupNumber);
}

async function addJobFences(setupNumber: number): Promise<void> {
  if (!isSettingOn('SetJobLocationAlert') || !current.user.ccode) return;
  const { start, end } = removal.wrapper('today');
  const [uplifts, deliveries] = await Promise.all([
    removal.get({ start, end, dateField: 'rdtupliftiso' }),
    removal.get({ start, end, dateField: 'rdtdeliveryfromiso' }),
  ]);
  const addJobFence = (name: string, ...address: string[]) =>
    void addFenceAround(name, formatAddress(...address), setupNumber).catch(database.err('GeoFencing'));
  for (const job of uplifts)
    addJobFence(`Uplift (${job.rnumber})`, job.rfadd1, job.rfadd2, job.rfsub, job.rfcountry, job.rfpost);
  for (const job of deliveries)
    addJobFence(`Delivery (${job.rnumber})`, job.rtadd1, job.rtadd2, job.rtsub, job.rtcountry, job.rtpost);
}

/** Returns the number of the setup that begins now. */
function clearFences(): number {
  removeAllFences()?.catch(database.err('GeoFencing'));
  return ++latestSetupNumber;
}

/** Check with `allowMaps` first whether the maps are loaded. */
export async function initFences(): Promise<void> {
  const setupNumber = clearFences();
  await Promise.all([addDepotFence(setupNumber), addJobFences(setupNumber)]);
  watchFences();
}

events.on('sessionEnded', clearFences);

declare module '#session/bb' {
  interface BlackboardValues {
    /** The geofence around the depot of the user's branch. */
    mapBranchGeoCoords: { name: string; lat: number; lng: number; rad: number };
    mapBranchAddressString: string;
  }
}
