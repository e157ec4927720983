import { current } from '#session/current';
import { createRecordModule } from '../base/record';

/** The names by which events are read, and what is stored. */
const levels = new Map([
  ['High', '1'],
  ['Medium', '2'],
  ['Low', '3'],
]);

/** High sends the message of its kind, Low never leaves the device. */
export type EventLevel = '1' | '2' | '3';

/** A new event. To read events like it by level, ask for `{ ...wrapper(), level: 'High' }`. */
export interface EventRecord {
  /** What the event is about: a job's number, or an employee's `payid`. */
  number?: string;
  /** "Removals" for a job, "Employee" for a user, or a type of the caller's. */
  type?: string;
  /** Who recorded it. */
  rep?: string;
  brief?: string;
  details?: string;
  level?: EventLevel;
  /** Worth nothing without a position. */
  requireGeo?: boolean;
  _bypass?: boolean;
  getLast?: number;
}

const frame = createRecordModule('Event', {
  label: 'Event',
  // `enumber` stands in the events of one job alike: by it one received event would overwrite another.
  key: 'eid',
  filter: {
    type: 'etype',
    number: 'enumber',
    enumber: 'enumber',
    rep: 'erep',
    level: (name) => (levels.has(name) ? { name: 'elevel', op: 'eq', val: levels.get(name) } : undefined),
  },
  synonyms: [['number', 'enumber']],
  dateField: 'edateiso',
});

export const eventTable = {
  ...frame,

  /** The current user's events: those of the current job, or his own. */
  wrapper(isJob?: unknown, count = 0): EventRecord {
    const about = isJob
      ? { type: 'Removals', number: current.removal.rnumber }
      : { type: 'Employee', number: current.user.payid };
    return { ...about, rep: current.user.ccode, ...(count > 0 && { getLast: count }) };
  },
};
