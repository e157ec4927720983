import type { Diary, Remcost, Removal } from '#database/rows';
import { dateRange } from '#records/base/dateRange';
import { whereKnown } from '#records/base/filter';
import { diary } from '#records/diary/diary';
import { isOtherVisit } from '#records/diary/movedVisits';
import { entriesOf, isOfDay, readCrewLines } from '#records/items/crewLines';
import { remcost } from '#records/items/remcost';
import { jobsOf } from '#records/jobs/removalTable';
import { isYes } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { isKey } from '#values/varcheck';
import { endsBeforeStart } from './times';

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

export interface ActionRow extends Row {
  remcost?: undefined;
  diary: Diary;
}

export type TimesheetLine = LineRow | ActionRow;

export interface Wanted {
  /** All jobs, and the lines without one, where it is left out. */
  rp?: string;
  days?: keyof typeof kinds;
  type?: string;
  /** The lines with these ids stay, whatever has become of them. */
  listed?: readonly number[];
}

const keyOf = ({ dddateiso, ddtime, dddesc, ddid }: Diary): string => dddateiso + ddtime + dddesc + ddid;

/** Nobody has said yet how long this took: work that ends as it begins is a slip. */
export const isOpen = ({ rcstart, rcfinish, rcact }: Pick<Remcost, 'rcstart' | 'rcfinish' | 'rcact'>): boolean =>
  !(Number(rcact) > 0) && (!rcfinish || rcfinish === rcstart);

const visitOf = ({ tableID, ddid, rcdateiso }: Remcost): string =>
  isKey(ddid) ? `${ddid} ${rcdateiso}` : `line ${tableID}`;

/**
 * After two weeks, somebody else may have told a colleague's hours; one's own are missing until they are entered. What is
 * planned for the morning is not missing yet in the night before.
 */
const isMissing = ({ rcdateiso, ddid, inid }: Remcost): boolean =>
  rcdateiso > dates.workDay()
    ? !Number(ddid)
    : rcdateiso >= dateRange('last week').start || (!!Number(inid) && inid === current.user.inid);

/** Which lines are asked for, today's among them. Who has left earlier was there too: a visit counts as a whole. */
const kinds = {
  /** Last night's work belongs to today as well, and so does what nobody has finished yet: it is still to be entered. */
  due: (line: Remcost) =>
    (isOpen(line) && isMissing(line)) ||
    (line.rcdateiso === dates.workDay(-1) && endsBeforeStart({ start: line.rcstart, finish: line.rcfinish })),
  today: () => false,
  all: () => true,
};

/** Who works on an action, and with which vehicles, on the day on which it stands. */
export async function crewOf(action: Pick<Diary, 'ddid' | 'dddateiso'>, type = 'Labour,Vehicle'): Promise<Remcost[]> {
  const lines = await remcost.get({ ddid: action.ddid, type });
  return lines.filter((line) => isOfDay(line, action));
}

/** The entry as it is now. Once the office has moved it to another day, that is another visit. */
export async function sameVisit(action: Diary): Promise<Diary> {
  const [stored = action] = await diary.getByTid(action.tableID);
  return isOtherVisit(action, stored) ? action : stored;
}

/** Lines with their actions and jobs. An action that went to another customer's day has left its lines behind. */
export async function withVisits(lines: readonly Remcost[]): Promise<LineRow[]> {
  const actions = await entriesOf(lines);
  const jobs = await jobsOf(lines);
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

/** The lines as the settings let this user see them; the reports read them here too. */
export async function readLines(wanted: Wanted): Promise<LineRow[]> {
  const { rp = '', days = 'due', type = 'Labour,Vehicle' } = wanted;
  const stays = new Set(wanted.listed);
  const found = await readCrewLines({
    type,
    forceSort: `${rp ? 'rcdateiso,' : ''}rctype,rcno,rcdesc`,
    ...(days === 'due' && { dateField: 'rcdateiso', end: dates.toIso() }),
    ...whereKnown({
      rp,
      inid: isYes('TimesheetShowAssignedOnly') ? current.user.inid : '',
      ddid: isYes('ShowSelectedTimesheet') ? current.diary.ddid : '',
    }),
  });
  const isWanted = (line: Remcost) =>
    line.rcdateiso === dates.workDay() || kinds[days](line) || stays.has(line.tableID);
  const visits = new Set(found.filter(isWanted).map(visitOf));
  return withVisits(found.filter((line) => visits.has(visitOf(line))));
}

/** One for each action on which any of the lines is booked. */
export function actionRows(lines: readonly LineRow[]): ActionRow[] {
  const rows = lines.flatMap(({ diary: action, removal }) =>
    action
      ? { diary: action, removal, jobsort: action.rpidnumber, date: action.dddateiso, diarysort: keyOf(action) }
      : [],
  );
  return [...new Map(rows.map((row) => [row.diary.tableID, row])).values()];
}

export type Grouping = 'Date' | 'Job' | 'Resource';

export const groupOf: Record<Grouping, (row: TimesheetLine) => string> = {
  Date: ({ date }) => date,
  Job: ({ jobsort }) => jobsort,
  Resource: (row) => row.remcost?.rcno ?? '',
};
