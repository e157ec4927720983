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
 * The log of events on the device, such as "Logout" or "Loading finished", which the office can read. For each kind of
 * event, the office configures how important it is, and who gets a message about it. This configuration is reference
 * data of the type "Status Update".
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

/** The texts for an unknown position: positioning is switched off, or has failed. */
const unknownPositions: unknown[] = ['-1,-1', '0,0'];

/**
 * Stores an event, such as "Logout", with the current time, the position and the last known address. Events with the
 * low level "3" stay on the device: with `bypass`, they aren't sent.
 */
function save(record: EventRecord, position?: string): Promise<number[]> {
  const now = new Date();
  const [utcDate, utcTime] = now.toISOString().slice(0, 19).split('T');
  return eventTable.save(
    {
      enumber: record.number,
      etype: record.type,
      erep: record.rep,
      ebrief: record.brief,
      edetails: record.details,
      elevel: record.level,
      egeolocation: position,
      elocation: bb.get('mapAddressString'),
      edate: dates.toDefault(now),
      edateiso: dates.toIso(now),
      etime: dates.toLongTime(now),
      edateutc: utcDate,
      etimeutc: utcTime,
    },
    { bypass: record._bypass || record.level === '3' },
  );
}

/** Reads how the office has configured a kind of event, such as "Logout". */
const readKindSettings = async (kind: string) => (kind ? (await code.getByCode('Status Update', kind))[0] : undefined);

/** Sends the message that the office has configured for a kind of event, such as "Logout", if there is one. */
async function sendMessage(kind: string): Promise<void> {
  const settings = await readKindSettings(kind);
  if (!settings) return;
  const { cprogram: isMessageOn, cdefaultview: recipient, cprogramtype: messageType, ccomments: text } = settings;
  if (isMessageOn !== 'Yes' || !recipient) return;
  events.emit('statusMessage', {
    type: messageType,
    action: 'Send',
    folder: 'sent',
    read: 'Y',
    from: current.user.ccode,
    to: recipient,
    subject: `Status Update: ${settings.ccode}`,
    message: text,
  });
}

/**
 * Logs an event, such as "Loading finished", and returns its row ID. An event that requires a position (`requireGeo`)
 * isn't stored if the position is unknown. An important event (level "1") also sends the message that the office has
 * configured for this kind of event.
 */
async function add(record: EventRecord, kind = record.brief): Promise<number[]> {
  const position = isTracking() ? getPositionText() : undefined;
  // This restarts the timer for automatic location events. Do it first, because saving may fail.
  events.emit('eventLogged');
  const lacksPosition = record.requireGeo && unknownPositions.includes(position);
  const savedIds = lacksPosition ? [] : await save(record, position);
  const isImportant = record.level === '1';
  // Wait for the message, because the user may sign out right after this event.
  if (savedIds.length && isImportant) await sendMessage(kind ?? '').catch(code.err);
  return savedIds;
}

/** Logs an event with the level that the office has configured for its kind. The default is "3" for low. */
async function addWithLevelOfKind(record: EventRecord & { brief: string }, kind = record.brief): Promise<number[]> {
  const { cdefault: configuredLevel } = (await readKindSettings(kind)) ?? {};
  const level = (configuredLevel || '3') as EventLevel;
  return add({ ...eventTable.wrapper(), ...record, level }, kind);
}

/** The log of events on the device, such as "Logout", which the office can read. */
export const event = {
  ...eventTable,
  add,

  /** Logs something that the user has done, such as "Logout". */
  quickAdd: (brief: string): void => void addWithLevelOfKind({ brief, details: '' }).catch(eventTable.err),

  /** Logs an event whose text (`brief`) differs from the name of its kind. Errors are logged, and not thrown. */
  audit: (kind: string, record: EventRecord & { brief: string }) =>
    addWithLevelOfKind(record, kind).catch(eventTable.err),

  /** Logs where the device is. Called at regular intervals. */
  autoEvent: (): void => void addWithLevelOfKind({ brief: 'Auto Location', requireGeo: true }).catch(eventTable.err),

  /** Logs values for debugging if the setting "DebugEvents" is on. They are also written to the console. */
  debugEvent(record: object, brief = 'Debug Event'): void {
    if (!isSettingOn('DebugEvents')) return;
    const lines = Object.entries(record).map(([name, value]) => `${name}: ${value}`);
    // biome-ignore lint/suspicious/noConsole: whoever switched this on is looking at the console
    for (const line of lines) console.log(line);
    const details = lines.map((line) => `${line}<br>`).join('');
    add({ ...eventTable.wrapper(), brief, details, level: '3' }).catch(eventTable.err);
  },
};
