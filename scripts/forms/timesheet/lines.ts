import type { DiaryEntry, Job, JobLine } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { isOnAppointmentDay, readAppointmentsOfLines, readCrewLines } from '#records/items/crewLines';
import { remcost } from '#records/items/remcost';
import { readJobsByNumber } from '#records/jobs/removalTable';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { isValidKey } from '#values/varcheck';

const PEOPLE_AND_VEHICLES = 'Labour,Vehicle';

interface Row {
  /** Empty if there is no job, or if the job is not on this device. */
  removal: Partial<Job>;
  jobsort: string;
  date: string;
  /** Sorts each diary entry before the lines of its crew. */
  diarysort: string;
}

export interface ResourceRow extends Row {
  remcost: JobLine;
  diary?: DiaryEntry;
}

/** A diary entry also has a row, because it has working hours of its own. */
interface EntryRow extends Row {
  remcost?: undefined;
  diary: DiaryEntry;
}

export type TimesheetLine = ResourceRow | EntryRow;

interface TimesheetFilter {
  /** The number of a job. Without it, the lines of all jobs are read, and those without a job. */
  rp?: string;
  /**
   * Without it, today's lines are read, and those of somebody's last day of work if they have no finish, so that it can
   * still be entered.
   */
  days?: 'today' | 'all';
  type?: string;
}

const sortKeyOf = ({ dddateiso, ddtime, dddesc, ddid }: DiaryEntry): string => dddateiso + ddtime + dddesc + ddid;

/** Only returns the lines of the day on which the entry is now. */
export async function readDiaryEntryCrew(
  entry: Pick<DiaryEntry, 'ddid' | 'dddateiso'>,
  type = PEOPLE_AND_VEHICLES,
): Promise<JobLine[]> {
  const lines = await remcost.get({ ddid: entry.ddid, type });
  return lines.filter((line) => isOnAppointmentDay(line, entry));
}

/**
 * If the office has moved the diary entry to another job, but the hours belong to the previous job, the row has no
 * diary entry. An entry without an action, such as "UPLIFT", is left out as well.
 */
export async function createResourceRows(lines: readonly JobLine[]): Promise<ResourceRow[]> {
  const entriesById = await readAppointmentsOfLines(lines);
  const jobsByNumber = await readJobsByNumber(lines);
  return lines.map((line) => {
    const { rpidnumber: jobNumber, ddid: entryId, rctype: type, rcdesc: description, rcdateiso: day } = line;
    const storedEntry = entriesById.get(entryId);
    const { rpidnumber: jobOfEntry, ddtype: action } = storedEntry ?? {};
    const isOfOtherJob = jobOfEntry && jobOfEntry !== jobNumber;
    const entry = action && !isOfOtherJob ? storedEntry : undefined;
    return {
      remcost: line,
      removal: jobsByNumber.get(jobNumber) ?? {},
      diary: entry,
      jobsort: jobNumber || description,
      date: day,
      diarysort: entry ? sortKeyOf(entry) + type : entryId,
    };
  });
}

/** The name is part of the key, because temporary workers share one code. */
export const resourceKeyOf = ({ rctype, inid: code, rcno: name }: JobLine): string => `${rctype} ${code} ${name}`;

/** The last day in the week before today on which each person or vehicle was booked, by `resourceKeyOf`. */
async function readLastWorkDays(): Promise<ReadonlyMap<string, string>> {
  const lastWeek = { dateField: 'rcdateiso', start: dates.workDay(-7), end: dates.workDay(-1) } as const;
  const lines = await remcost.get({ type: PEOPLE_AND_VEHICLES, ...lastWeek, forceSort: 'rcdateiso' });
  return new Map(lines.map((line) => [resourceKeyOf(line), line.rcdateiso]));
}

/** Hours without a job, such as a training, are always shown, because they could not be corrected otherwise. */
function isShownAtCurrentEntry({ ddid: entryId, rpidnumber: jobNumber }: JobLine): boolean {
  const currentEntryId = isSettingOn('ShowSelectedTimesheet') && current.diary.ddid;
  const hasNoJob = !isValidKey(entryId) && !jobNumber;
  return !currentEntryId || entryId === currentEntryId || hasNoJob;
}

/** Only returns the hours that the user may see according to the settings. */
export async function readTimesheetLines({
  rp: jobNumber = '',
  days,
  type = PEOPLE_AND_VEHICLES,
}: TimesheetFilter): Promise<ResourceRow[]> {
  const today = dates.workDay();
  const lastWorkDayByResource = days ? undefined : await readLastWorkDays();
  const firstDay = lastWorkDayByResource ? dates.workDay(-7) : today;
  const onlyPersonId = isSettingOn('TimesheetShowAssignedOnly') ? current.user.inid : '';
  const lines = await readCrewLines({
    type,
    // By type, name and description. The hours of a job are sorted by day first.
    forceSort: `${jobNumber ? 'rcdateiso,' : ''}rctype,rcno,rcdesc`,
    ...(days !== 'all' && { dateField: 'rcdateiso', start: firstDay, end: today }),
    ...omitBlank({ rp: jobNumber, inid: onlyPersonId }),
  });
  const isIncluded = (line: JobLine) => {
    const { rcdateiso: day, rcfinish: finish } = line;
    const isLastDayUnfinished = !finish && day === lastWorkDayByResource?.get(resourceKeyOf(line));
    return days === 'all' || day === today || isLastDayUnfinished;
  };
  return createResourceRows(lines.filter((line) => isShownAtCurrentEntry(line) && isIncluded(line)));
}

export function createDiaryEntryRows(lines: readonly ResourceRow[]): EntryRow[] {
  const rows = lines.flatMap(({ diary: entry, removal }) =>
    entry
      ? { diary: entry, removal, jobsort: entry.rpidnumber, date: entry.dddateiso, diarysort: sortKeyOf(entry) }
      : [],
  );
  return [...new Map(rows.map((row) => [row.diary.tableID, row])).values()];
}

export type TimesheetGrouping = 'Date' | 'Job' | 'Resource';

export const groupKeyReaders: Record<TimesheetGrouping, (row: TimesheetLine) => string> = {
  Date: ({ date }) => date,
  Job: ({ jobsort }) => jobsort,
  Resource: (row) => row.remcost?.rcno ?? '',
};
