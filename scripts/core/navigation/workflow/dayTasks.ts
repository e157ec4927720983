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
import { trackLatestCall } from '#values/trackLatest';

/** "S" for a started task, "Y" for a finished one. */
export type TaskStatus = '' | 'S' | 'Y';

const taskColumns = ['tableID', 'rcmenutype', 'rcstatus', 'rpidnumber', 'ddid'] as const;
const answerColumns = ['tableID', 'ratype', 'raanswer', 'raparent'] as const;

/** A task of today: the code of its menu entry (`rcmenutype`), its status, its job and its diary entry. */
export type Task = Pick<Remcost, (typeof taskColumns)[number]>;

/** An answer of the customer: its questionnaire (`ratype`), its text, and the kind of its question (`raparent`). */
type TaskAnswer = Pick<Rating, (typeof answerColumns)[number]>;

/** Today's tasks of all jobs, and the answers of the current job's customer. The menus show the state of the tasks. */
export const dayState = signal<{ tasks: readonly Task[]; answers: readonly TaskAnswer[] }>({ tasks: [], answers: [] });

const startLoad = trackLatestCall();

/** Reads the user's tasks of today, of all jobs, from the database. */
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

/** Reads the tasks and answers again, after one of them has changed. The menus then show the new states. */
export async function loadDayTasks(): Promise<void> {
  const isNewest = startLoad();
  const [tasks, answers] = await Promise.all([
    readDayTasks().catch(remcost.err),
    rating.get({ typesw: 'Client', rp: current.removal.rnumber }, { fields: answerColumns }).catch(rating.err),
  ]);
  if (isNewest()) dayState.value = { tasks: tasks ?? [], answers: answers ?? [] };
}

/**
 * Whether the user has begun to work at a diary entry today. Looks for its tasks, because some offices don't let the
 * app change the status of the entry itself.
 */
export const hasStartedToday = (
  { tableID, ddid, rpidnumber }: Pick<Diary, 'tableID' | 'ddid' | 'rpidnumber'>,
  tasks = dayState.value.tasks,
): boolean => !!tableID && tasks.some((task) => task.ddid === ddid && task.rpidnumber === rpidnumber);

const isSameOrUnset = (value: string, currentValue: string) => !currentValue || value === currentValue;

/**
 * Returns today's task of a menu entry. In the job menu, only the current job and diary entry count. Compares the
 * codes, not the titles, because the office can rename a task during the day. `remcost.updateTask` changes the same
 * task.
 */
export function taskOf({ ccode: menuCode, cprogram: menu }: CodeRow): Task | undefined {
  const { removal, diary } = current;
  const isOfCurrentJob = (task: Task) =>
    isSameOrUnset(task.rpidnumber, removal.rnumber) && isSameOrUnset(task.ddid, diary.ddid);
  return dayState.value.tasks.find((task) => task.rcmenutype === menuCode && (menu !== 'Jobs' || isOfCurrentJob(task)));
}

/** Whether a questionnaire has questions that the customer of the current job has to answer. */
function hasRequiredQuestions(questionnaire: string): boolean {
  const { rtype: jobType } = current.removal;
  return getBufferList('Rating').some(
    ({ cdefault, cex: answerKind, cdomtypes: jobTypes }) =>
      cdefault === questionnaire &&
      !answerMeaningOf(answerKind).isOptional &&
      (!jobTypes || !jobType || hasListItem(jobTypes, jobType)),
  );
}

/**
 * Returns the status of the customer's questionnaires, by the codes of their menu entries. The questionnaires before
 * the first incomplete one are finished. The incomplete one is started if the customer has opened it.
 */
export function getQuestionnaireStatuses(codes: readonly CodeRow[]): Map<string, TaskStatus> {
  const { answers } = dayState.value;
  const answersOf = ({ cvalue: questionnaire }: CodeRow) => answers.filter(({ ratype }) => ratype === questionnaire);
  const isIncomplete = (code: CodeRow) => {
    const ownAnswers = answersOf(code);
    // A questionnaire gets a row for each of its questions when it is opened, so before that only its questions count.
    if (!ownAnswers.length) return code.cvalue.startsWith('Client') && hasRequiredQuestions(code.cvalue);
    return ownAnswers.some(({ raanswer, raparent }) => !raanswer && !answerMeaningOf(raparent).isOptional);
  };
  // Before the first answer, no questionnaire is finished, not even one without questions.
  const firstIncomplete = answers.length ? codes.findIndex(isIncomplete) : 0;
  const openIndex = firstIncomplete < 0 ? codes.length : firstIncomplete;
  /** "Y" means finished, and "S" started. */
  const statusOf = (code: CodeRow, index: number): TaskStatus => {
    if (index < openIndex) return 'Y';
    return index === openIndex && answersOf(code).length ? 'S' : '';
  };
  return new Map(codes.map((code, index) => [code.ccode, statusOf(code, index)]));
}
