import { current } from '#session/current';
import { createRecordModule } from '../base/record';

const storedLevels = new Map([
  ['High', '1'],
  ['Medium', '2'],
  ['Low', '3'],
]);

/** "1" is high, "2" is medium, and "3" is low. */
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
  /** If the office tracks its crews, the event is only stored if the position of the device is known. */
  requireGeo?: boolean;
  /** The event stays on this device, whatever its level is. */
  _bypass?: boolean;
  getLast?: number;
}

const eventRecords = createRecordModule('Event', {
  label: 'Event',
  // The number (`enumber`) can't be the key, because all events of a job share it.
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
  synonyms: [['number', 'enumber']],
  dateField: 'edateiso',
});

export const eventTable = {
  ...eventRecords,

  /** For a new event or a filter: about the current job or, without `isJob`, about the user. */
  wrapper(isJob?: unknown, count = 0): EventRecord {
    const subject = isJob
      ? { type: 'Removals', number: current.removal.rnumber }
      : { type: 'Employee', number: current.user.payid };
    return { ...subject, rep: current.user.ccode, ...(count > 0 && { getLast: count }) };
  },
};
