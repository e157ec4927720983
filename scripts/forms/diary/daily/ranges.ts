import type { QueryCondition } from '#database/database';
import { type DateRangeName, dateRange, isWeekName } from '#records/base/dateRange';

/**
 * What the diary lists: days such as "today", or the conditions of a search. Days are stored by their name, so that
 * "today" is the next day after midnight.
 */
export type DiaryQuery = DateRangeName | QueryCondition<'Diary'>[];

/**
 * The days that the address of the diary page can request. It has either the parameter `search` with one of these keys,
 * or `index` with the position of a key in this list. "edit" opens the search form.
 */
const rangesByKey = {
  today: 'today',
  tomorrow: 'tomorrow',
  week: 'week',
  edit: 'edit',
  lastweek: 'last week',
  nextweek: 'next week',
} as const;

/** Returns the days that the address of the diary page requests, or "edit" for the search form. */
export function parseRange({
  search = '',
  index = '',
}: {
  search?: string;
  index?: string;
}): DateRangeName | 'edit' | undefined {
  if (Object.hasOwn(rangesByKey, search)) return rangesByKey[search as keyof typeof rangesByKey];
  return /^\d$/.test(index) ? Object.values(rangesByKey)[Number(index)] : undefined;
}

/** Returns the database conditions for the diary entries of some days, such as "today", or those of a search. */
export function queryConditions(query: DiaryQuery): QueryCondition<'Diary'>[] {
  if (typeof query !== 'string') return query;
  const { start, end } = dateRange(query);
  return [
    { name: 'dddateiso', op: 'gte', val: start },
    { name: 'dddateiso', op: 'lte', val: end },
  ];
}

/**
 * Returns the days whose diary entries are downloaded from the server: the selected week, the days of a search, or by
 * default today and tomorrow.
 */
export function datesToRequest(query: DiaryQuery): { start: string; end: string } {
  if (isWeekName(query)) return dateRange(query);
  const conditions = typeof query === 'string' ? [] : query;
  const findDay = (operator: string) => conditions.find(({ name, op }) => name === 'dddateiso' && op === operator)?.val;
  return {
    start: String(findDay('gte') ?? dateRange('today').start),
    end: String(findDay('lte') ?? dateRange('tomorrow').end),
  };
}
