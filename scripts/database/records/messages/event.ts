import { bb } from '#session/bb';
import { getSetting, isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { events } from '#session/events';
import { dates } from '#session/formats/dates';
import { code } from '../codes/code';
import type { MessageWrapper } from './chat';
import { type EventLevel, type EventRecord, eventTable } from './eventTable';
import { getPositionText } from './whereabouts';

/*
 * The log of what happens on the device, such as "Logout" or "Auto Location". The office sees it, and decides for each
 * kind of event (a code of the type "Status Update") how important it is, and who gets a message about it.
 */

declare module '#session/events' {
  interface AppEvents {
    /** An event was logged. The timer for the next automatic location event starts again. */
    eventLogged: undefined;
    /** An event is about to send a message. */
    statusMessage: MessageWrapper;
  }
}

const isTracking = (): boolean => !['', 'Disabled'].includes(getSetting('BackgroundLocationTracking').value);

/** The texts for a position that isn't known, because positioning is switched off or has failed. */
const unknownPositions: unknown[] = ['-1,-1', '0,0'];

/** Stores an event with the current time and the last known address. An event with the low level "3" isn't sent. */
function save(record: EventRecord, egeolocation?: string): Promise<number[]> {
  const now = new Date();
  const [edateutc, etimeutc] = now.toISOString().slice(0, 19).split('T');
  return eventTable.save(
    {
      enumber: record.number,
      etype: record.type,
      erep: record.rep,
      ebrief: record.brief,
      edetails: record.details,
      elevel: record.level,
      egeolocation,
      elocation: bb.get('mapAddressString'),
      edate: dates.toDefault(now),
      edateiso: dates.toIso(now),
      etime: dates.toLongTime(now),
      edateutc,
      etimeutc,
    },
    { bypass: record._bypass || record.level === '3' },
  );
}

/** Reads the office's settings for a kind of event. */
const readKindSettings = async (kind: string) => (kind ? (await code.getByCode('Status Update', kind))[0] : undefined);

/** Sends the message that the office has set up for this kind of event, if there is one. */
async function sendMessage(kind: string): Promise<void> {
  const settings = await readKindSettings(kind);
  if (settings?.cprogram !== 'Yes' || !settings.cdefaultview) return;
  events.emit('statusMessage', {
    type: settings.cprogramtype,
    action: 'Send',
    folder: 'sent',
    read: 'Y',
    from: current.user.ccode,
    to: settings.cdefaultview,
    subject: `Status Update: ${settings.ccode}`,
    message: settings.ccomments,
  });
}

/**
 * Logs an event and returns its row id. An event that requires a position isn't stored if the position is unknown. A
 * high event (level "1") sends the message that the office has set up for its kind.
 */
async function add(record: EventRecord, kind = record.brief): Promise<number[]> {
  const position = isTracking() ? getPositionText() : undefined;
  // Before saving, because the automatic location events have to go on even if it fails.
  events.emit('eventLogged');
  const lacksPosition = record.requireGeo && unknownPositions.includes(position);
  const savedIds = lacksPosition ? [] : await save(record, position);
  // Wait for the message, because the user may sign out right after this event.
  if (savedIds.length && record.level === '1') await sendMessage(kind ?? '').catch(code.err);
  return savedIds;
}

/** Logs an event with the level that the office has set for its kind. By default, this is "3" for low. */
async function addWithLevelOfKind(record: EventRecord & { brief: string }, kind = record.brief): Promise<number[]> {
  const level = (await readKindSettings(kind))?.cdefault || '3';
  return add({ ...eventTable.wrapper(), ...record, level: level as EventLevel }, kind);
}

/** The log of what happens on the device. */
export const event = {
  ...eventTable,
  add,

  /** Logs something that the user has done. */
  quickAdd: (brief: string): void => void addWithLevelOfKind({ brief, details: '' }).catch(eventTable.err),

  /** Logs an event whose text differs from the name of its kind. If this fails, only the error is logged. */
  audit: (kind: string, record: EventRecord & { brief: string }) =>
    addWithLevelOfKind(record, kind).catch(eventTable.err),

  autoEvent: (): void => void addWithLevelOfKind({ brief: 'Auto Location', requireGeo: true }).catch(eventTable.err),

  /** Logs values for finding a fault, if the setting "DebugEvents" is on. They are also written to the console. */
  debugEvent(record: object, brief = 'Debug Event'): void {
    if (!isSettingOn('DebugEvents')) return;
    const lines = Object.entries(record).map(([name, value]) => `${name}: ${value}`);
    // biome-ignore lint/suspicious/noConsole: whoever switched this on is looking at the console
    for (const line of lines) console.log(line);
    const details = lines.map((line) => `${line}<br>`).join('');
    add({ ...eventTable.wrapper(), brief, details, level: '3' }).catch(eventTable.err);
  },
};
