import { signal } from '@preact/signals-core';
import type { DiaryEntry, JobLine, StoredAnswer } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { remcost } from '#records/items/remcost';
import { answerMeaningOf } from '#records/reviews/answerMeaning';
import { rating } from '#records/reviews/rating';
import { getBufferList, hasListItem } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import type { ReferenceRow } from '#session/rows';
import { trackLatestCall } from '#values/trackLatest';

/** Empty for an open task. */
export type TaskStatus = '' | 'S' | 'Y';
export const STARTED = 'S';
export const FINISHED = 'Y';

// The code of the menu entry, the status, the job number, and the key of the diary entry.
const taskColumns = ['tableID', 'rcmenutype', 'rcstatus', 'rpidnumber', 'ddid'] as const;
// The questionnaire, the text, and the kind of the question.
const answerColumns = ['tableID', 'ratype', 'raanswer', 'raparent'] as const;

export type Task = Pick<JobLine, (typeof taskColumns)[number]>;

type TaskAnswer = Pick<StoredAnswer, (typeof answerColumns)[number]>;

/**
 * Today's tasks of all jobs, and the answers that the customer of the current job has given in questionnaires. The
 * states of the tasks in the menus follow from them.
 */
export const dayState = signal<{ tasks: readonly Task[]; answers: readonly TaskAnswer[] }>({ tasks: [], answers: [] });

const startLoad = trackLatestCall();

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

/** Call this after a task or an answer has changed, so that the menus show the new states. */
export async function loadDayTasks(): Promise<void> {
  const isLatest = startLoad();
  // The names of the questionnaires for customers start with "Client" (`typesw`: the type starts with).
  const answerFilter = { typesw: 'Client', rp: current.removal.rnumber };
  const [tasks, answers] = await Promise.all([
    readDayTasks().catch(remcost.err),
    rating.get(answerFilter, { fields: answerColumns }).catch(rating.err),
  ]);
  if (isLatest()) dayState.value = { tasks: tasks ?? [], answers: answers ?? [] };
}

/**
 * There are tasks for a diary entry once the user has started to work at it today. The status of the entry itself
 * doesn't tell this reliably, because some offices don't let the app change it.
 */
export function hasStartedToday(
  { tableID: rowId, ddid: entryId, rpidnumber: jobNumber }: Pick<DiaryEntry, 'tableID' | 'ddid' | 'rpidnumber'>,
  tasks = dayState.value.tasks,
): boolean {
  const isTaskOfEntry = ({ ddid: taskEntryId, rpidnumber: taskJobNumber }: Task) =>
    taskEntryId === entryId && taskJobNumber === jobNumber;
  return !!rowId && tasks.some(isTaskOfEntry);
}

const isSameOrNoneSelected = (numberOfTask: string, selectedNumber: string) =>
  !selectedNumber || numberOfTask === selectedNumber;

/**
 * Compares the codes and not the titles, because the office can rename a task during the day. Keep this in step with
 * `remcost.updateTask`, which has to find the same task.
 */
export function taskOf({ ccode: menuCode, cprogram: menu }: ReferenceRow): Task | undefined {
  const { rnumber: currentJobNumber } = current.removal;
  const { ddid: currentEntryId } = current.diary;
  const isOfCurrentJob = ({ rpidnumber: taskJobNumber, ddid: taskEntryId }: Task) =>
    isSameOrNoneSelected(taskJobNumber, currentJobNumber) && isSameOrNoneSelected(taskEntryId, currentEntryId);
  const tasks = dayState.value.tasks.filter(({ rcmenutype: taskMenuCode }) => taskMenuCode === menuCode);
  return menu === 'Jobs' ? tasks.find(isOfCurrentJob) : tasks[0];
}

function hasRequiredQuestions(questionnaire: string): boolean {
  const { rtype: jobType } = current.removal;
  return getBufferList('Rating').some(
    ({ cdefault: questionnaireOfQuestion, cex: answerKind, cdomtypes: jobTypes }) =>
      questionnaireOfQuestion === questionnaire &&
      !answerMeaningOf(answerKind).isOptional &&
      (!jobTypes || !jobType || hasListItem(jobTypes, jobType)),
  );
}

const isAnswerMissing = ({ raanswer: answer, raparent: answerKind }: TaskAnswer): boolean =>
  !answer && !answerMeaningOf(answerKind).isOptional;

/**
 * Returns the statuses by the codes of the menu entries. `menuRows` have to be in order, because all questionnaires
 * before the first incomplete one are finished. The first incomplete one is started if the customer has opened it, and
 * the others are open.
 */
export function getQuestionnaireStatuses(menuRows: readonly ReferenceRow[]): Map<string, TaskStatus> {
  const { answers } = dayState.value;
  const answersOf = (questionnaire: string) =>
    answers.filter(({ ratype: answeredQuestionnaire }) => answeredQuestionnaire === questionnaire);
  const isIncomplete = ({ cvalue: questionnaire }: ReferenceRow) => {
    const ownAnswers = answersOf(questionnaire);
    // When the customer opens a questionnaire, an empty answer is stored for each question.
    const hasBeenOpened = ownAnswers.length > 0;
    if (hasBeenOpened) return ownAnswers.some(isAnswerMissing);
    // An unopened questionnaire is only incomplete if it is for the customer and has required questions.
    return questionnaire.startsWith('Client') && hasRequiredQuestions(questionnaire);
  };
  // Before the first answer, no questionnaire is finished, not even one without questions.
  const firstIncomplete = answers.length ? menuRows.findIndex(isIncomplete) : 0;
  const finishedCount = firstIncomplete < 0 ? menuRows.length : firstIncomplete;
  const statusOf = ({ cvalue: questionnaire }: ReferenceRow, index: number): TaskStatus => {
    if (index < finishedCount) return FINISHED;
    const isFirstIncomplete = index === finishedCount;
    return isFirstIncomplete && answersOf(questionnaire).length ? STARTED : '';
  };
  return new Map(menuRows.map((menuRow, index) => [menuRow.ccode, statusOf(menuRow, index)]));
}
