import { current } from '#session/current';
import { createRecordModule } from '../base/record';

/** The names of the levels by which callers search for events, and the values that are stored. */
const storedLevels = new Map([
  ['High', '1'],
  ['Medium', '2'],
  ['Low', '3'],
]);

/**
 * The level of an event: "1" is high, "2" medium and "3" low. An event with a high level can send a message to
 * somebody. An event with a low level stays on the device.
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
 * Reads and saves the events that are logged on the device, such as "Logout". `filter` maps the keys by which callers
 * can search to columns.
 */
const eventRecords = createRecordModule('Event', {
  label: 'Event',
  // The number (`enumber`) can't be the key, because it is the job number, which all events of a job share.
  key: 'eid',
  filter: {
    type: 'etype',
    number: 'enumber',
    enumber: 'enumber',
    rep: 'erep',
    // The name of a level, such as "High". Any other text finds the events of all levels.
    level: (level) =>
      storedLevels.has(level) ? { name: 'elevel', op: 'eq', val: storedLevels.get(level) } : undefined,
  },
  synonyms: [['number', 'enumber']], // if a filter has both keys, only the first one counts
  dateField: 'edateiso',
});

export const eventTable = {
  ...eventRecords,

  /** Returns a filter for the events of the current job or, without `isJob`, for those of the current user. */
  wrapper(isJob?: unknown, count = 0): EventRecord {
    const subject = isJob
      ? { type: 'Removals', number: current.removal.rnumber }
      : { type: 'Employee', number: current.user.payid };
    return { ...subject, rep: current.user.ccode, ...(count > 0 && { getLast: count }) };
  },
};
