/*
 * Lists the tasks of a job with date, start time and time on site. `header` and `row` have to keep
 * the same order of values and the same class.
 */
import { html, type TemplateResult } from 'lit';
import type { Diary } from '#database/rows';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { captions, line, onDay, shortDate, title } from './cells';

export const header = (): TemplateResult =>
  html`${title('Tasks')}${captions(translate('Description'), ['Date', 'Start Time', 'OnSite Time'], 'summaryTimes')}`;

export function row({ dddesc, dddateiso, ddtime, ddonsite }: Diary): TemplateResult {
  // `onDay` gets the date of the entry for the two times as well, not just for the date.
  const cells = [shortDate(dddateiso), measures.convertTime(ddtime), measures.convertTime(ddonsite)];
  return line(
    translate(dddesc),
    cells.map((text) => onDay(dddateiso, text)),
    'summaryTimes',
  );
}
