import type { QueryCondition } from '#database/database';
import { type DateRangeName, dateRange, isWeekName } from '#records/base/dateRange';

/** What the diary lists: a range by its name, so that "today" moves on at midnight, or the conditions of a search. */
export type DiaryQuery = DateRangeName | QueryCondition<'Diary'>[];

/** In the order of the key `index`, by their names for the key `search`. */
const actions = {
  today: 'today',
  tomorrow: 'tomorrow',
  week: 'week',
  edit: 'edit',
  lastweek: 'last week',
  nextweek: 'next week',
} as const;

/** What a page address asks for; "edit" is the search form. */
export function parseRange({
  search = '',
  index = '',
}: {
  search?: string;
  index?: string;
}): DateRangeName | 'edit' | undefined {
  if (Object.hasOwn(actions, search)) return actions[search as keyof typeof actions];
  return /^\d$/.test(index) ? Object.values(actions)[Number(index)] : undefined;
}

export function queryConditions(wish: DiaryQuery): QueryCondition<'Diary'>[] {
  if (typeof wish !== 'string') return wish;
  const { start, end } = dateRange(wish);
  return [
    { name: 'dddateiso', op: 'gte', val: start },
    { name: 'dddateiso', op: 'lte', val: end },
  ];
}

/** The days that the office is asked for: a week, the dates of a search, or else today and tomorrow. */
export function datesToRequest(wish: DiaryQuery): { start: string; end: string } {
  if (isWeekName(wish)) return dateRange(wish);
  const searched = typeof wish === 'string' ? [] : wish;
  const bound = (wanted: string) => searched.find(({ name, op }) => name === 'dddateiso' && op === wanted)?.val;
  return {
    start: String(bound('gte') ?? dateRange('today').start),
    end: String(bound('lte') ?? dateRange('tomorrow').end),
  };
}
