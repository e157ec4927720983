import { html, nothing } from 'lit';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { TimesheetLine } from '#forms/timesheet/lines';
import { clientName } from '#records/jobs/jobValues';
import { getSetting } from '#session/codes';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { formatHours } from '#session/formats/numbers';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

const { displayTime } = measures;

/** The captions of the time columns. `timeValues` returns the values in the same order. */
export const timeColumns = ['OnSite', 'Start', 'Break', 'Finish', 'Actual'];

/**
 * Returns the times in a row of the timesheet: when the work started and finished, the breaks, and the worked hours.
 * The row belongs to a person, a vehicle or a diary entry. Only a diary entry has a time at which the crew has to be on
 * site.
 */
export function timeValues({ remcost: line, diary: entry }: TimesheetLine): string[] {
  const [onSite, start, breaks, finish, actual] = line
    ? (['', line.rcstart, line.rcbreaks, line.rcfinish, line.rcact] as const)
    : ([entry.ddonsite, entry.ddtime, entry.ddbreak, entry.ddfinish, entry.ddhoursact] as const);
  return [displayTime(onSite), displayTime(start), formatHours(breaks), displayTime(finish), formatHours(actual)];
}

/** Returns the name in a row of the timesheet, such as "Jo Smith", "T7 (Truck)", or the name of a diary entry. */
function nameOf({ remcost: line, diary: entry }: TimesheetLine): string {
  if (!line) return translate(entry.dddesc);
  const { rcno: name, rctype: type, rcdesc: description, rcqty: quantity } = line;
  const hasQuantity = !!Number(quantity) && getSetting('ShowLabourQuantityInSummary').check('yes');
  const vehicleType = type === 'Vehicle' ? ` (${description})` : '';
  return `${name}${vehicleType}${hasQuantity ? `  x ${quantity}` : ''}`;
}

/** Returns what somebody has worked on: the job with its customer, or the description of the work if it has no job. */
function detailsOf({ remcost: line, diary: entry, removal: job }: TimesheetLine): string {
  const jobNumber = job.rnumber ?? line?.rpidnumber;
  const work = line?.rcdesc;
  const action = entry?.ddtype;
  return jobNumber
    ? joinWithDashes(jobNumber, clientName(job), action, work)
    : joinWithDashes(work ?? entry?.dddesc, action);
}

/**
 * Returns the texts that describe a row of the timesheet: the name of the person or vehicle first, then the job and the
 * date. Texts that are already in the header of the group are left out. `isForSingleJob` means that the timesheet
 * belongs to a single job.
 *
 * The timesheet of today may contain hours of yesterday that have no finish yet. Their row shows the date, so that
 * nobody enters today's hours there.
 */
export function describeTimesheetRow(row: TimesheetLine, grouping: string, isForSingleJob: boolean): string[] {
  const isOfToday = row.date === dates.workDay();
  const showsDate = (isForSingleJob && row.removal.rnumber) || !isOfToday;
  const date = showsDate ? dates.display(row.date) : '';
  if (grouping === 'Date') return isForSingleJob ? [nameOf(row)] : [nameOf(row), detailsOf(row)];
  return [grouping === 'Resource' ? '' : nameOf(row), detailsOf(row), date].filter(Boolean);
}

/** Returns the header of a group of working hours: a date, a job, or the name of a person or vehicle. */
export const groupTitle = (group: string, grouping: string): string =>
  grouping === 'Date' ? dates.display(group) : translate(group);

/** The times of a row or the captions of the timesheet, in columns. */
const cells = (texts: string[], className = '') =>
  html`<span class="timeCells ${className}">${texts.map((text) => html`<span>${text} </span>`)}</span>`;

/**
 * Returns the template for the rows of the timesheet. Each row has a name, and the times of the work in columns. `view`
 * says how the rows are grouped, and whether the timesheet belongs to a single job.
 */
export const timesheetListTemplate = (view: { currentGroup: string; isJob: boolean }): RowTemplate<TimesheetLine> => ({
  // A row without a `remcost` shows the times of a diary entry, not those of a person or vehicle.
  rowClass: ({ remcost: line }) => (line ? '' : 'timeAction'),
  header: (group) =>
    html`<b>${groupTitle(group, view.currentGroup)}</b>${cells(
      timeColumns.map((text) => translate(text)),
      'captions',
    )}`,
  row(row) {
    const [name, ...details] = describeTimesheetRow(row, view.currentGroup, view.isJob);
    return html`
      <div><b>${name}</b>${details.length ? html`<small>${details.join(' · ')}</small>` : nothing}</div>
      ${cells(timeValues(row))}`;
  },
});
