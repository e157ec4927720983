import { waybill } from '#records/jobs/waybill';
import { event } from '#records/messages/event';
import { createState, current } from '#session/current';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';

const state = createState({
  /** The time and the text of the newest event, such as "10:15 - On site". */
  lastStatus: '',
  /** The number of a job that has no waybill. */
  jobWithoutWaybill: '',
});

const jobCount = (count: number): string =>
  count ? translate(count === 1 ? '%1 Job found' : '%1 Jobs found', count) : '';

/**
 * The texts that a menu can show beneath the title of an entry, by the style class with which the office asks for them.
 */
const tagTexts: Record<string, () => string> = {
  lastSync: () => current.loginDate,
  lastStatus: () => state.lastStatus || translate('Last: '),
  lastBackup: () => translate('Last: '),
  jobCount: () => jobCount(current.jobCount),
};

/**
 * Returns the text beneath the title of a menu entry, such as the number of jobs. `classes` are the style classes that
 * the office has given the entry. An `effect` that calls this function runs again when the text changes.
 */
export const menuEntrySubtitle = (classes: string): string =>
  classes
    .split(' ')
    .filter((name) => Object.hasOwn(tagTexts, name))
    .map((name) => tagTexts[name]?.())
    .join(' ');

/** Whether an entry opens the waybills of the current job, but the job has none. The menu then disables the entry. */
export const isDisabledWithoutWaybill = (classes: string): boolean =>
  classes.includes('jobWaybillCount') &&
  !!current.removal.rnumber &&
  state.jobWithoutWaybill === current.removal.rnumber;

/** Finds out whether the current job has a waybill. */
async function checkWaybill(): Promise<void> {
  const { rnumber: jobNumber } = current.removal;
  if (!jobNumber) return;
  const [firstWaybill] = await waybill.getByRp(jobNumber, { fields: ['tableID'] });
  state.jobWithoutWaybill = firstWaybill ? '' : jobNumber;
}

/**
 * Reads what the entries of a menu show beneath their titles: the newest event of the current job (`isJob`) or of the
 * user, and whether the job has a waybill.
 */
export async function setMenuTags(isJob?: boolean): Promise<void> {
  checkWaybill().catch(waybill.err);
  try {
    const [newestEvent] = await event.get(event.wrapper(isJob, 1));
    if (!newestEvent) {
      state.lastStatus = '';
      return;
    }
    const { etime: time, ebrief: text } = newestEvent;
    state.lastStatus = `${measures.displayTime(time.slice(0, 5))} - ${translate(text)}`;
  } catch (error) {
    event.err(error);
  }
}
