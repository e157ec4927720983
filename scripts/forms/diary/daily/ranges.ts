import type { QueryCondition } from '#database/database';
import { type DateRangeName, dateRange, isWeekName } from '#records/base/dateRange';

/** Days are stored by their name, so that after midnight, "today" means the new day. */
export type DiaryQuery = DateRangeName | QueryCondition<'Diary'>[];

/**
 * The address of the page has either the parameter `search` with one of these keys, or `index` with the position of a
 * key in this list. "edit" opens the search form.
 */
const rangesByKey = {
  today: 'today',
  tomorrow: 'tomorrow',
  week: 'week',
  edit: 'edit',
  lastweek: 'last week',
  nextweek: 'next week',
} as const;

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

export function datesToRequest(query: DiaryQuery): { start: string; end: string } {
  if (isWeekName(query)) return dateRange(query);
  const conditions = typeof query === 'string' ? [] : query;
  const findDay = (operator: string) => conditions.find(({ name, op }) => name === 'dddateiso' && op === operator)?.val;
  return {
    start: String(findDay('gte') ?? dateRange('today').start),
    end: String(findDay('lte') ?? dateRange('tomorrow').end),
  };
}
