import { current } from '#session/current';
import { createRecordModule } from '../base/record';

/** The names of the levels for reading events, and the stored values. */
const storedLevels = new Map([
  ['High', '1'],
  ['Medium', '2'],
  ['Low', '3'],
]);

/**
 * The level of an event: "1" is high, "2" medium and "3" low. A high event can send a message to somebody, and a low
 * one stays on the device.
 */
export type EventLevel = '1' | '2' | '3';

/** A new event. To read events of a level, use `{ ...wrapper(), level: 'High' }` as the filter. */
export interface EventRecord {
  /** The number of the job or the `payid` of the employee that the event is about. */
  number?: string;
  /** "Removals" for a job, "Employee" for a user, or any other text. */
  type?: string;
  /** The code of the user who has caused the event. */
  rep?: string;
  brief?: string;
  details?: string;
  level?: EventLevel;
  /** Whether the event is only stored if the position of the device is known. */
  requireGeo?: boolean;
  _bypass?: boolean;
  getLast?: number;
}

/**
 * Reads and saves the events that are logged on the device. `filter` has the keys by which they can be found, and their
 * columns.
 */
const baseModule = createRecordModule('Event', {
  label: 'Event',
  // Not `enumber`: all events of a job have the same, so a received event would overwrite another one.
  key: 'eid',
  filter: {
    type: 'etype',
    number: 'enumber',
    enumber: 'enumber',
    rep: 'erep',
    level: (name) => (storedLevels.has(name) ? { name: 'elevel', op: 'eq', val: storedLevels.get(name) } : undefined),
  },
  synonyms: [['number', 'enumber']],
  dateField: 'edateiso',
});

export const eventTable = {
  ...baseModule,

  /** Returns a filter for the events of the current job or, without `isJob`, for those of the current user. */
  wrapper(isJob?: unknown, count = 0): EventRecord {
    const subject = isJob
      ? { type: 'Removals', number: current.removal.rnumber }
      : { type: 'Employee', number: current.user.payid };
    return { ...subject, rep: current.user.ccode, ...(count > 0 && { getLast: count }) };
  },
};
