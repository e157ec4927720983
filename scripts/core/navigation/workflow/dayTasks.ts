import { signal } from '@preact/signals-core';
import type { Diary, Rating, Remcost } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { remcost } from '#records/items/remcost';
import { answerMeaningOf } from '#records/reviews/answerMeaning';
import { rating } from '#records/reviews/rating';
import { getBufferList, hasListItem } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import type { CodeRow } from '#session/rows';
import { trackLatest } from '#values/trackLatest';

export type TaskStatus = '' | 'S' | 'Y';

const taskColumns = ['tableID', 'rcmenutype', 'rcstatus', 'rpidnumber', 'ddid'] as const;
const answerColumns = ['tableID', 'ratype', 'raanswer', 'raparent'] as const;

export type Task = Pick<Remcost, (typeof taskColumns)[number]>;
type TaskAnswer = Pick<Rating, (typeof answerColumns)[number]>;

/** Today's tasks, of every job; and what the current job's customer has answered. */
export const dayState = signal<{ tasks: readonly Task[]; answers: readonly TaskAnswer[] }>({ tasks: [], answers: [] });

const load = trackLatest();

/** The user's tasks of today, of every job, as they are stored. */
export const readDayTasks = (): Promise<Task[]> =>
  remcost.get(
    {
      type: 'Menu',
      table: 'Daily Task',
      date: dates.toDefault(dates.workDay()),
      ...omitBlank({ payid: current.user.payid }),
    },
    { fields: taskColumns },
  );

/** Reads again how far the day's tasks are. The menus that show them follow. */
export async function loadDayTasks(): Promise<void> {
  const isNewest = load();
  const [tasks, answers] = await Promise.all([
    readDayTasks().catch(remcost.err),
    rating.get({ typesw: 'Client', rp: current.removal.rnumber }, { fields: answerColumns }).catch(rating.err),
  ]);
  if (isNewest()) dayState.value = { tasks: tasks ?? [], answers: answers ?? [] };
}

/** Whether work on this entry has begun today, also where the office keeps its status from being changed. */
export const hasStartedToday = (
  { tableID, ddid, rpidnumber }: Pick<Diary, 'tableID' | 'ddid' | 'rpidnumber'>,
  tasks = dayState.value.tasks,
): boolean => !!tableID && tasks.some((task) => task.ddid === ddid && task.rpidnumber === rpidnumber);

const isOf = (value: string, wanted: string) => !wanted || value === wanted;

/**
 * The task row behind a menu entry, the same that `updateTask` changes: the first, and of a job the current one's.
 * Its title may be an older one: the office can rename a task during the day.
 */
export function taskOf({ ccode, cprogram }: CodeRow): Task | undefined {
  const { removal, diary } = current;
  return dayState.value.tasks.find(
    (task) =>
      task.rcmenutype === ccode &&
      (cprogram !== 'Jobs' || (isOf(task.rpidnumber, removal.rnumber) && isOf(task.ddid, diary.ddid))),
  );
}

/** Whether opening a questionnaire would bring questions that this job's customer has to answer. */
function hasQuestions(type: string): boolean {
  const { rtype } = current.removal;
  return getBufferList('Rating').some(
    ({ cdefault, cex, cdomtypes }) =>
      cdefault === type && !answerMeaningOf(cex).isOptional && (!cdomtypes || !rtype || hasListItem(cdomtypes, rtype)),
  );
}

/**
 * The customer's questionnaires by their codes: finished up to the first that lacks an answer, which is the started one
 * if it was opened.
 */
export function clientStatuses(codes: readonly CodeRow[]): Map<string, TaskStatus> {
  const { answers } = dayState.value;
  const rowsOf = ({ cvalue }: CodeRow) => answers.filter(({ ratype }) => ratype === cvalue);
  const lacks = (code: CodeRow) =>
    rowsOf(code).length
      ? rowsOf(code).some(({ raanswer, raparent }) => !raanswer && !answerMeaningOf(raparent).isOptional)
      : code.cvalue.startsWith('Client') && hasQuestions(code.cvalue);
  const first = answers.length ? codes.findIndex(lacks) : 0;
  const open = first < 0 ? codes.length : first;
  return new Map(
    codes.map((code, place) => [code.ccode, place < open ? 'Y' : place === open && rowsOf(code).length ? 'S' : '']),
  );
}
