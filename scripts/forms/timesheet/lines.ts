import type { Diary, Remcost, Removal } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { isOnDayOfEntry, readCrewLines, readEntriesOfLines } from '#records/items/crewLines';
import { remcost } from '#records/items/remcost';
import { readJobsByNumber } from '#records/jobs/removalTable';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { isValidKey } from '#values/varcheck';

const CREW = 'Labour,Vehicle';

interface Row {
  /** Without columns when there is no job, or it is not on the device. */
  removal: Partial<Removal>;
  jobsort: string;
  date: string;
  /** An action's key begins those of its lines: it stands right above them. */
  diarysort: string;
}

/** The hours of a person or a vehicle, with the action that they are booked on. */
export interface LineRow extends Row {
  remcost: Remcost;
  diary?: Diary;
}

interface ActionRow extends Row {
  remcost?: undefined;
  diary: Diary;
}

export type TimesheetLine = LineRow | ActionRow;

interface Wanted {
  /** All jobs, and the lines without one, where it is left out. */
  rp?: string;
  /** Those whose hours can still be entered, where it is left out. */
  days?: 'today' | 'all';
  type?: string;
}

const keyOf = ({ dddateiso, ddtime, dddesc, ddid }: Diary): string => dddateiso + ddtime + dddesc + ddid;

/** Who works on an action, and with which vehicles, on the day on which it stands. */
export async function readEntryCrew(action: Pick<Diary, 'ddid' | 'dddateiso'>, type = CREW): Promise<Remcost[]> {
  const lines = await remcost.get({ ddid: action.ddid, type });
  return lines.filter((line) => isOnDayOfEntry(line, action));
}

/** Lines with their actions and jobs. An action that went to another customer's day has left its lines behind. */
export async function createLineRows(lines: readonly Remcost[]): Promise<LineRow[]> {
  const actions = await readEntriesOfLines(lines);
  const jobs = await readJobsByNumber(lines);
  return lines.map((line) => {
    const booked = actions.get(line.ddid);
    const isOthers = booked?.rpidnumber && booked.rpidnumber !== line.rpidnumber;
    const action = booked?.ddtype && !isOthers ? booked : undefined;
    const diarysort = action ? keyOf(action) + line.rctype : line.ddid;
    return {
      remcost: line,
      removal: jobs.get(line.rpidnumber) ?? {},
      diary: action,
      jobsort: line.rpidnumber || line.rcdesc,
      date: line.rcdateiso,
      diarysort,
    };
  });
}

/** Men and trucks go by their code and name: hired men share a code. */
export const resourceKeyOf = ({ rctype, inid, rcno }: Remcost): string => `${rctype} ${inid} ${rcno}`;

/** The last day in the week before the day of work on which each man and truck was booked. */
async function lastDays(): Promise<ReadonlyMap<string, string>> {
  const week = { dateField: 'rcdateiso', start: dates.workDay(-7), end: dates.workDay(-1) } as const;
  const lines = await remcost.get({ type: CREW, ...week, forceSort: 'rcdateiso' });
  return new Map(lines.map((line) => [resourceKeyOf(line), line.rcdateiso]));
}

/** Where only the hours of the visit at work are wanted, time of no job is still entered and corrected. */
function isOfVisit({ ddid, rpidnumber }: Remcost): boolean {
  const visit = isSettingOn('ShowSelectedTimesheet') && current.diary.ddid;
  return !visit || ddid === visit || !(isValidKey(ddid) || rpidnumber);
}

/**
 * The lines as the settings let this user see them; the reports read them here too. Beside those of the day of work, hours can
 * be entered where the last day before it has no finish yet.
 */
export async function readTimesheetLines({ rp = '', days, type = CREW }: Wanted): Promise<LineRow[]> {
  const today = dates.workDay();
  const before = days ? undefined : await lastDays();
  const lines = await readCrewLines({
    type,
    forceSort: `${rp ? 'rcdateiso,' : ''}rctype,rcno,rcdesc`,
    ...(days !== 'all' && { dateField: 'rcdateiso', start: before ? dates.workDay(-7) : today, end: today }),
    ...omitBlank({ rp, inid: isSettingOn('TimesheetShowAssignedOnly') ? current.user.inid : '' }),
  });
  const isOpen = (line: Remcost) => !line.rcfinish && line.rcdateiso === before?.get(resourceKeyOf(line));
  const isWanted = (line: Remcost) => days === 'all' || line.rcdateiso === today || isOpen(line);
  return createLineRows(lines.filter((line) => isOfVisit(line) && isWanted(line)));
}

/** One for each action on which any of the lines is booked. */
export function createEntryRows(lines: readonly LineRow[]): ActionRow[] {
  const rows = lines.flatMap(({ diary: action, removal }) =>
    action
      ? { diary: action, removal, jobsort: action.rpidnumber, date: action.dddateiso, diarysort: keyOf(action) }
      : [],
  );
  return [...new Map(rows.map((row) => [row.diary.tableID, row])).values()];
}

export type Grouping = 'Date' | 'Job' | 'Resource';

export const groupKeyReaders: Record<Grouping, (row: TimesheetLine) => string> = {
  Date: ({ date }) => date,
  Job: ({ jobsort }) => jobsort,
  Resource: (row) => row.remcost?.rcno ?? '',
};
