import { html, type TemplateResult } from 'lit';
import type { Diary } from '#database/rows';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { captions, line, onDay, shortDate, title } from './cells';

export const header = (): TemplateResult =>
  html`${title('Tasks')}${captions(translate('Description'), ['Date', 'Start Time', 'OnSite Time'], 'summaryTimes')}`;

export function row({ dddesc, dddate, dddateiso, ddhoursact, ddhoursest, ddtime }: Diary): TemplateResult {
  const cells = [shortDate(dddateiso), measures.convertTime(ddhoursact || ddhoursest), measures.convertTime(ddtime)];
  return line(
    translate(dddesc),
    cells.map((text) => onDay(dddate, text)),
    'summaryTimes',
  );
}
