import { html, nothing } from 'lit';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { TimesheetLine } from '#forms/timesheet/lines';
import { clientName } from '#records/jobs/jobValues';
import { getSetting } from '#session/codes';
import { dates } from '#session/formats/dates';
import { formatHours } from '#session/formats/figures';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

const { displayTime } = measures;

export const timeColumns = ['OnSite', 'Start', 'Break', 'Finish', 'Actual'];

export function timeValues({ remcost: line, diary: action }: TimesheetLine): string[] {
  const [onSite, start, breaks, finish, actual] = line
    ? (['', line.rcstart, line.rcbreaks, line.rcfinish, line.rcact] as const)
    : ([action.ddonsite, action.ddtime, action.ddbreak, action.ddfinish, action.ddhoursact] as const);
  return [displayTime(onSite), displayTime(start), formatHours(breaks), displayTime(finish), formatHours(actual)];
}

function nameOf({ remcost: line, diary: action }: TimesheetLine): string {
  if (!line) return translate(action.dddesc);
  const isCounted = !!Number(line.rcqty) && getSetting('ShowLabourQuantityInSummary').check('yes');
  const quantity = isCounted ? `  x ${line.rcqty}` : '';
  return `${line.rcno}${line.rctype === 'Vehicle' ? ` (${line.rcdesc})` : ''}${quantity}`;
}

function detailsOf({ remcost: line, diary: action, removal: job }: TimesheetLine): string {
  const number = job.rnumber ?? line?.rpidnumber;
  const parts = number
    ? [number, clientName(job), action?.ddtype, line?.rcdesc]
    : [line?.rcdesc ?? action?.dddesc, action?.ddtype];
  return joinWithDashes(...parts);
}

/**
 * What names a row, the main text first: what its group's header says already is left out. Among today's lines, one of
 * yesterday says its day: nobody must enter today's hours there.
 */
export function nameTexts(row: TimesheetLine, grouping: string, isJob: boolean): string[] {
  const isDated = (isJob && row.removal.rnumber) || row.date !== dates.workDay();
  const date = isDated ? dates.display(row.date) : '';
  if (grouping === 'Date') return isJob ? [nameOf(row)] : [nameOf(row), detailsOf(row)];
  return [grouping === 'Resource' ? '' : nameOf(row), detailsOf(row), date].filter(Boolean);
}

export const groupTitle = (value: string, grouping: string): string =>
  grouping === 'Date' ? dates.display(value) : translate(value);

const cells = (texts: string[], look = '') =>
  html`<span class="timeCells ${look}">${texts.map((text) => html`<span>${text} </span>`)}</span>`;

export const timesheetListTemplate = (view: { currentGroup: string; isJob: boolean }): RowTemplate<TimesheetLine> => ({
  rowClass: ({ remcost }) => (remcost ? '' : 'timeAction'),
  header: (value) =>
    html`<b>${groupTitle(value, view.currentGroup)}</b>${cells(
      timeColumns.map((text) => translate(text)),
      'captions',
    )}`,
  row(row) {
    const [name, ...more] = nameTexts(row, view.currentGroup, view.isJob);
    return html`
      <div><b>${name}</b>${more.length ? html`<small>${more.join(' · ')}</small>` : nothing}</div>
      ${cells(timeValues(row))}`;
  },
});
