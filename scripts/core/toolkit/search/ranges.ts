/*
 * Lets the user choose a week, and writes a named range of dates as text.
 */
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { type DateRangeName, dateRange, type WeekName } from '#records/base/dateRange';
import { dates } from '#session/formats/dates';

const weeks: { text: string; week: WeekName }[] = [
  { text: 'This Week', week: 'week' },
  { text: 'Last Week', week: 'last week' },
  { text: 'Next Week', week: 'next week' },
];

/**
 * Answers undefined if the sheet yields no choice.
 */
export const chooseWeekName = async (): Promise<WeekName | undefined> => (await showActionSheet(weeks))?.week;

export function formatDateRange(range: DateRangeName): string {
  const { start, end } = dateRange(range);
  // A range of a single day is written as one date.
  return start === end ? dates.toShort(start) : dates.stringWeek(start, end);
}
