import { waybill } from '#records/jobs/waybill';
import { event } from '#records/messages/event';
import { createState, current } from '#session/current';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';

const state = createState({
  /** The time and the text of the newest event, such as "10:15 - On site". */
  latestEventText: '',
  /** The number of a job that has no waybill. */
  jobWithoutWaybill: '',
});

/** Returns the text for the number of jobs on the device, such as "3 Jobs found". */
const jobCount = (count: number): string =>
  count ? translate(count === 1 ? '%1 Job found' : '%1 Jobs found', count) : '';

/**
 * The texts that a menu can show beneath the title of an entry. To show one of them, the office gives the entry the CSS
 * class with this name.
 */
const subtitlesByClass: Record<string, () => string> = {
  lastSync: () => current.loginDate, // the day of the last login
  lastStatus: () => state.latestEventText || translate('Last: '),
  lastBackup: () => translate('Last: '), // only a label, because the app doesn't store when the last backup was made
  jobCount: () => jobCount(current.jobCount),
};

/**
 * Returns the text beneath the title of a menu entry, such as the number of jobs. `classes` are the CSS classes that
 * the office has given the entry. An `effect` that calls this function runs again when the text changes.
 */
export const menuEntrySubtitle = (classes: string): string =>
  classes
    .split(' ')
    .filter((name) => Object.hasOwn(subtitlesByClass, name))
    .map((name) => subtitlesByClass[name]?.())
    .join(' ');

/**
 * Whether a menu has to disable an entry because it opens the waybills of the current job, and the job has none. The
 * CSS class "jobWaybillCount" marks such an entry.
 */
export const isDisabledWithoutWaybill = (classes: string): boolean =>
  classes.includes('jobWaybillCount') &&
  !!current.removal.rnumber &&
  state.jobWithoutWaybill === current.removal.rnumber;

/** Checks whether the current job has a waybill. If it has none, menus disable the entry that opens waybills. */
async function checkWaybill(): Promise<void> {
  const { rnumber: jobNumber } = current.removal;
  if (!jobNumber) return;
  const [firstWaybill] = await waybill.getByRp(jobNumber, { fields: ['tableID'] });
  state.jobWithoutWaybill = firstWaybill ? '' : jobNumber;
}

/**
 * Updates the texts that menu entries show beneath their titles. Reads the latest event from the log, such as "10:15 -
 * On site". With `isJob`, this is an event of the current job, otherwise of the user. Also finds out whether the job
 * has a waybill.
 */
export async function setMenuTags(isJob?: boolean): Promise<void> {
  checkWaybill().catch(waybill.err);
  try {
    const count = 1;
    const [newestEvent] = await event.get(event.wrapper(isJob, count));
    if (!newestEvent) {
      state.latestEventText = '';
      return;
    }
    const { etime: time, ebrief: text } = newestEvent;
    state.latestEventText = `${measures.displayTime(time.slice(0, 5))} - ${translate(text)}`;
  } catch (error) {
    event.err(error);
  }
}
