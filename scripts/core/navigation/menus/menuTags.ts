import { waybill } from '#records/jobs/waybill';
import { event } from '#records/messages/event';
import { createState, current } from '#session/current';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';

const state = createState({
  /** Such as "10:15 - On site". */
  latestEventText: '',
  jobWithoutWaybill: '',
});

const jobCount = (count: number): string =>
  count ? translate(count === 1 ? '%1 Job found' : '%1 Jobs found', count) : '';

/** The office gives a menu entry one of these CSS classes to show the text beneath the title of the entry. */
const subtitlesByClass: Record<string, () => string> = {
  lastSync: () => current.loginDate, // the day of the last login
  lastStatus: () => state.latestEventText || translate('Last: '),
  lastBackup: () => translate('Last: '), // only a label, because the app doesn't store when the last backup was made
  jobCount: () => jobCount(current.jobCount),
};

/** An `effect` that calls this function runs again when the text changes. */
export const menuEntrySubtitle = (classes: string): string =>
  classes
    .split(' ')
    .filter((name) => Object.hasOwn(subtitlesByClass, name))
    .map((name) => subtitlesByClass[name]?.())
    .join(' ');

/** The office gives the CSS class "jobWaybillCount" to an entry that opens the waybills of the current job. */
export const isDisabledWithoutWaybill = (classes: string): boolean =>
  classes.includes('jobWaybillCount') &&
  !!current.removal.rnumber &&
  state.jobWithoutWaybill === current.removal.rnumber;

async function checkWaybill(): Promise<void> {
  const { rnumber: jobNumber } = current.removal;
  if (!jobNumber) return;
  const [firstWaybill] = await waybill.getByRp(jobNumber, { fields: ['tableID'] });
  state.jobWithoutWaybill = firstWaybill ? '' : jobNumber;
}

/**
 * Updates the texts beneath the titles of menu entries. With `isJob`, the latest event is that of the current job,
 * otherwise that of the user.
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
