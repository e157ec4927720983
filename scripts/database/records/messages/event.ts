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
 * The log of events on the device, such as "Logout", which the office can read. For a kind of event, the office can
 * configure a level and a message (reference data of the type "Status Update").
 *
 * | To log …                                                      | call                   | Level                |
 * | ------------------------------------------------------------- | ---------------------- | -------------------- |
 * | an event whose level the caller knows                         | `add` with `wrapper()` | from the caller      |
 * | an event that has the name of its kind, such as "Logout"      | `quickAdd`             | configured, else "3" |
 * | an event with another text, such as "Setting Modified: Theme" | `audit`                | configured, else "3" |
 * | where the device is, at regular intervals                     | `autoEvent`            | configured, else "3" |
 * | values for debugging, if the setting "DebugEvents" is on      | `debugEvent`           | "3"                  |
 *
 * An event with the level "1" sends the configured message. One with "3" stays on the device. Only `add` can reject.
 */

declare module '#session/events' {
  interface AppEvents {
    /** Restarts the timer for `autoEvent`, even if the event isn't stored. */
    eventLogged: undefined;
    /** The listener sends this message. */
    statusMessage: MessageWrapper;
  }
}

const isTracking = (): boolean => !['', 'Disabled'].includes(getSetting('BackgroundLocationTracking').value);

/** Positioning is switched off, or has failed. */
const unknownPositions: unknown[] = ['-1,-1', '0,0'];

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

const readKindSettings = async (kind: string) => (kind ? (await code.getByCode('Status Update', kind))[0] : undefined);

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

async function add(record: EventRecord, kind = record.brief): Promise<number[]> {
  const position = isTracking() ? getPositionText() : undefined;
  // Emit this first, because saving may fail.
  events.emit('eventLogged');
  const lacksPosition = record.requireGeo && unknownPositions.includes(position);
  const savedIds = lacksPosition ? [] : await save(record, position);
  const isImportant = record.level === '1';
  // Wait for the message, because the user may sign out right after this event.
  if (savedIds.length && isImportant) await sendMessage(kind ?? '').catch(code.err);
  return savedIds;
}

async function addWithLevelOfKind(record: EventRecord & { brief: string }, kind = record.brief): Promise<number[]> {
  const { cdefault: configuredLevel } = (await readKindSettings(kind)) ?? {};
  const level = (configuredLevel || '3') as EventLevel;
  return add({ ...eventTable.wrapper(), ...record, level }, kind);
}

export const event = {
  ...eventTable,
  add,

  quickAdd: (brief: string): void => void addWithLevelOfKind({ brief, details: '' }).catch(eventTable.err),

  audit: (kind: string, record: EventRecord & { brief: string }) =>
    addWithLevelOfKind(record, kind).catch(eventTable.err),

  autoEvent: (): void => void addWithLevelOfKind({ brief: 'Auto Location', requireGeo: true }).catch(eventTable.err),

  debugEvent(record: object, brief = 'Debug Event'): void {
    if (!isSettingOn('DebugEvents')) return;
    const lines = Object.entries(record).map(([name, value]) => `${name}: ${value}`);
    // biome-ignore lint/suspicious/noConsole: whoever switched this on is looking at the console
    for (const line of lines) console.log(line);
    const details = lines.map((line) => `${line}<br>`).join('');
    add({ ...eventTable.wrapper(), brief, details, level: '3' }).catch(eventTable.err);
  },
};
