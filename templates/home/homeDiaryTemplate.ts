import { html, nothing, type TemplateResult } from 'lit';
import { clientName, isCancelled } from '#core/summary/jobValues';
import { icon } from '#core/view/controls/icons';
import type { HomeEntry } from '#forms/home/homeRows';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { dashed } from '#values/text/strings';

const jobLine = (job: HomeEntry['removal']): string => dashed(job.rnumber, clientName(job));

export function row({ diary, removal }: HomeEntry): TemplateResult {
  const look = isCancelled(removal) ? 'homeFaded' : '';
  return html`
    ${diary.ddtime ? html`<time class=${look}>${measures.clock(diary.ddtime)}</time>` : nothing}
    <div>
      <b class=${look}>${translate(diary.dddesc)}</b>
      ${removal.rnumber ? html`<span class="homeText">${jobLine(removal)}</span>` : nothing}
      ${isCancelled(removal) ? html`<span class="state homeCancelled">${icon('void')}${translate('CANCELLED')}</span>` : nothing}
    </div>
    ${icon('next')}`;
}
