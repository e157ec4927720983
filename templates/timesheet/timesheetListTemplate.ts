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

/** Returns the times of a person, a vehicle or a diary entry for the columns of the timesheet. */
export function timeValues({ remcost: line, diary: entry }: TimesheetLine): string[] {
  const [onSite, start, breaks, finish, actual] = line
    ? (['', line.rcstart, line.rcbreaks, line.rcfinish, line.rcact] as const)
    : ([entry.ddonsite, entry.ddtime, entry.ddbreak, entry.ddfinish, entry.ddhoursact] as const);
  return [displayTime(onSite), displayTime(start), formatHours(breaks), displayTime(finish), formatHours(actual)];
}

/** Returns the name of a row, such as "Jo Smith", "T7 (Truck)" or the description of a diary entry. */
function nameOf({ remcost: line, diary: entry }: TimesheetLine): string {
  if (!line) return translate(entry.dddesc);
  const hasQuantity = !!Number(line.rcqty) && getSetting('ShowLabourQuantityInSummary').check('yes');
  const quantity = hasQuantity ? `  x ${line.rcqty}` : '';
  return `${line.rcno}${line.rctype === 'Vehicle' ? ` (${line.rcdesc})` : ''}${quantity}`;
}

/** Returns for what somebody has worked: the job with its customer, or without a job the description of the work. */
function detailsOf({ remcost: line, diary: entry, removal: job }: TimesheetLine): string {
  const jobNumber = job.rnumber ?? line?.rpidnumber;
  const details = jobNumber
    ? [jobNumber, clientName(job), entry?.ddtype, line?.rcdesc]
    : [line?.rcdesc ?? entry?.dddesc, entry?.ddtype];
  return joinWithDashes(...details);
}

/**
 * Returns the texts that describe a row, the main text first. Texts that the header of its group shows already are left
 * out.
 *
 * The list of today may contain a line of yesterday that has no finish yet. Such a line shows its date, so that nobody
 * enters today's hours there.
 */
export function describeTimesheetRow(row: TimesheetLine, grouping: string, isJob: boolean): string[] {
  const hasDate = (isJob && row.removal.rnumber) || row.date !== dates.workDay();
  const date = hasDate ? dates.display(row.date) : '';
  if (grouping === 'Date') return isJob ? [nameOf(row)] : [nameOf(row), detailsOf(row)];
  return [grouping === 'Resource' ? '' : nameOf(row), detailsOf(row), date].filter(Boolean);
}

export const groupTitle = (value: string, grouping: string): string =>
  grouping === 'Date' ? dates.display(value) : translate(value);

const cells = (texts: string[], className = '') =>
  html`<span class="timeCells ${className}">${texts.map((text) => html`<span>${text} </span>`)}</span>`;

/** The rows of the timesheet. Each has a name and its times in columns. The header of a group has the captions. */
export const timesheetListTemplate = (view: { currentGroup: string; isJob: boolean }): RowTemplate<TimesheetLine> => ({
  rowClass: ({ remcost }) => (remcost ? '' : 'timeAction'),
  header: (value) =>
    html`<b>${groupTitle(value, view.currentGroup)}</b>${cells(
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
