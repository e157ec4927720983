import { bb } from '#session/bb';
import { getSetting, isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { events } from '#session/events';
import { dates } from '#session/formats/dates';
import { code } from '../codes/code';
import type { MessageWrapper } from './chat';
import { type EventLevel, type EventRecord, eventTable } from './eventTable';
import { getPositionText } from './whereabouts';

declare module '#session/events' {
  interface AppEvents {
    /** Something was logged: the next automatic location event is a whole interval away again. */
    eventLogged: undefined;
    /** A status update has a message to send. */
    statusMessage: MessageWrapper;
  }
}

const isTracking = (): boolean => !['', 'Disabled'].includes(getSetting('BackgroundLocationTracking').value);

/** How the maps write that positioning is off, and that no position was found. */
const nowhere: unknown[] = ['-1,-1', '0,0'];

function write(record: EventRecord, egeolocation?: string): Promise<number[]> {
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

/** How the office wants events of this kind handled. */
const configured = async (brief: string) => (brief ? (await code.getByCode('Status Update', brief))[0] : undefined);

async function sendMessage(brief: string): Promise<void> {
  const update = await configured(brief);
  if (update?.cprogram !== 'Yes' || !update.cdefaultview) return;
  events.emit('statusMessage', {
    type: update.cprogramtype,
    action: 'Send',
    folder: 'sent',
    read: 'Y',
    from: current.user.ccode,
    to: update.cdefaultview,
    subject: `Status Update: ${update.ccode}`,
    message: update.ccomments,
  });
}

/**
 * Logs an event, wherever the device is and whether it knows where; only one that requires a position is dropped
 * without. Answers its row id. A High event sends the message of its kind afterwards, on its own.
 */
async function add(record: EventRecord, kind = record.brief): Promise<number[]> {
  const position = isTracking() ? getPositionText() : undefined;
  // Before the write: one that fails must not end the automatic location events.
  events.emit('eventLogged');
  const isWorthless = record.requireGeo && nowhere.includes(position);
  const saved = isWorthless ? [] : await write(record, position);
  // Handed on before this comes back: the event may be the user's last.
  if (saved.length && record.level === '1') await sendMessage(kind ?? '').catch(code.err);
  return saved;
}

async function addAsConfigured(record: EventRecord & { brief: string }, kind = record.brief): Promise<number[]> {
  const level = (await configured(kind))?.cdefault || '3';
  return add({ ...eventTable.wrapper(), ...record, level: level as EventLevel }, kind);
}

/** The activity log of the device. */
export const event = {
  ...eventTable,
  add,

  /** Logs something the user did, at the level that the office gave to events of this kind. */
  quickAdd: (brief: string): void => void addAsConfigured({ brief, details: '' }).catch(eventTable.err),

  /** The same for an event whose brief says more than its kind. A failure is only logged. */
  audit: (kind: string, record: EventRecord & { brief: string }) => addAsConfigured(record, kind).catch(eventTable.err),

  autoEvent: (): void => void addAsConfigured({ brief: 'Auto Location', requireGeo: true }).catch(eventTable.err),

  debugEvent(record: object, brief = 'Debug Event'): void {
    if (!isSettingOn('DebugEvents')) return;
    const fields = Object.entries(record).map(([name, value]) => `${name}: ${value}`);
    // biome-ignore lint/suspicious/noConsole: whoever switched this on is looking at the console
    for (const field of fields) console.log(field);
    const details = fields.map((field) => `${field}<br>`).join('');
    add({ ...eventTable.wrapper(), brief, details, level: '3' }).catch(eventTable.err);
  },
};
