import type { QueryCondition } from '#database/database';
import { type DateRangeName, dateRange, isWeekName } from '#records/base/dateRange';

/**
 * What the diary lists: days such as "today", or the conditions of a search. Days are stored by their name, so that
 * "today" is the next day after midnight.
 */
export type DiaryQuery = DateRangeName | QueryCondition<'Diary'>[];

/**
 * What the address of the page can ask for. The parameter `search` has one of these keys, and `index` the position of
 * one. "edit" opens the search form.
 */
const rangesByKey = {
  today: 'today',
  tomorrow: 'tomorrow',
  week: 'week',
  edit: 'edit',
  lastweek: 'last week',
  nextweek: 'next week',
} as const;

/** Returns what the address of the page asks for, or undefined if it asks for nothing. */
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

export function queryConditions(query: DiaryQuery): QueryCondition<'Diary'>[] {
  if (typeof query !== 'string') return query;
  const { start, end } = dateRange(query);
  return [
    { name: 'dddateiso', op: 'gte', val: start },
    { name: 'dddateiso', op: 'lte', val: end },
  ];
}

/**
 * Returns the days for which the office is asked: the selected week, the days of a search, or else today and tomorrow.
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
