import { waybill } from '#records/jobs/waybill';
import { event } from '#records/messages/event';
import { createState, current } from '#session/current';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';

const state = createState({
  /** Time and words of the newest event. */
  lastStatus: '',
  /** The job that is known to have no waybill. */
  jobWithoutWaybill: '',
});

const jobCount = (count: number): string =>
  count ? translate(count === 1 ? '%1 Job found' : '%1 Jobs found', count) : '';

/** What an entry says beneath its title when one of its style classes asks for it. */
const tags: Record<string, () => string> = {
  lastSync: () => current.loginDate,
  lastStatus: () => state.lastStatus || translate('Last: '),
  lastBackup: () => translate('Last: '),
  jobCount: () => jobCount(current.jobCount),
};

/** The counts and states that an entry's style classes (`cdefaultview`) ask for. Read inside an `effect`, it follows. */
export const menuTag = (classes: string): string =>
  classes
    .split(' ')
    .filter((name) => Object.hasOwn(tags, name))
    .map((name) => tags[name]?.())
    .join(' ');

/** An entry that shows the job's waybills takes no tap when there are none. */
export const hasNoWaybill = (classes: string): boolean =>
  classes.includes('jobWaybillCount') &&
  !!current.removal.rnumber &&
  state.jobWithoutWaybill === current.removal.rnumber;

async function readWaybills(): Promise<void> {
  const { rnumber } = current.removal;
  if (!rnumber) return;
  const [first] = await waybill.getByRp(rnumber, { fields: ['tableID'] });
  state.jobWithoutWaybill = first ? '' : rnumber;
}

/** Reads what the tags show: the newest event of the current job, or of the user himself. */
export async function setMenuTags(isJob?: boolean): Promise<void> {
  readWaybills().catch(waybill.err);
  try {
    const [newest] = await event.get(event.wrapper(isJob, 1));
    state.lastStatus = newest ? `${measures.displayTime(newest.etime.slice(0, 5))} - ${translate(newest.ebrief)}` : '';
  } catch (error) {
    event.err(error);
  }
}
