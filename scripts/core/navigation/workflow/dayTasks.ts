import { signal } from '@preact/signals-core';
import type { Rating, Remcost } from '#database/rows';
import { remcost } from '#records/items/remcost';
import { rating } from '#records/reviews/rating';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import type { CodeRow } from '#session/rows';
import { newest } from '#values/newest';

export type Status = '' | 'S' | 'Y';

const taskColumns = ['tableID', 'rcmenutype', 'rcstatus', 'rpidnumber', 'ddid'] as const;
const answerColumns = ['tableID', 'ratype', 'raanswer', 'raparent'] as const;

export type Task = Pick<Remcost, (typeof taskColumns)[number]>;
export type Answer = Pick<Rating, (typeof answerColumns)[number]>;

/** Today's tasks, of every job; and what the current job's customer has answered. */
export const day = signal<{ tasks: readonly Task[]; answers: readonly Answer[] }>({ tasks: [], answers: [] });

const load = newest();

/** Reads again how far the day's tasks are. The menus that show them follow. */
export async function loadTasks(): Promise<void> {
  const isNewest = load();
  const today = { type: 'Menu', table: 'Daily Task', date: dates.toDefault(), payid: current.user.payid };
  const [tasks, answers] = await Promise.all([
    remcost.get(today, { fields: taskColumns }).catch(remcost.err),
    rating.get({ typesw: 'Client', rp: current.removal.rnumber }, { fields: answerColumns }).catch(rating.err),
  ]);
  if (isNewest()) day.value = { tasks: tasks ?? [], answers: answers ?? [] };
}

const isOf = (value: string, wanted: string) => !wanted || value === wanted;

/**
 * The task row behind a menu entry, the same that `updateTask` changes: the first, and of a job the current one's.
 * Its title may be an older one: the office can rename a task during the day.
 */
export function taskOf({ ccode, cprogram }: CodeRow): Task | undefined {
  const { removal, diary } = current;
  return day.value.tasks.find(
    (task) =>
      task.rcmenutype === ccode &&
      (cprogram !== 'Jobs' || (isOf(task.rpidnumber, removal.rnumber) && isOf(task.ddid, diary.ddid))),
  );
}

/** Headings and the like stand among the questions without being any. */
const unasked = ['Y', 'HEADING', 'SIGNATURE', 'EDITOR', 'COMMENTS', 'TOTAL'];

/** The customer's questionnaires by their codes: finished up to the first that lacks an answer, which is the started one. */
export function clientStatuses(codes: readonly CodeRow[]): Map<string, Status> {
  const { answers } = day.value;
  const lacks = ({ cvalue }: CodeRow) =>
    answers.some((row) => row.ratype === cvalue && !row.raanswer && !unasked.includes(row.raparent.toUpperCase()));
  const first = answers.length ? codes.findIndex(lacks) : 0;
  const open = first < 0 ? codes.length : first;
  return new Map(
    codes.map(({ ccode }, place) => [ccode, place < open ? 'Y' : place === open && answers.length ? 'S' : '']),
  );
}
