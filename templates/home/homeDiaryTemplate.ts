import { html, nothing, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { HomeEntry } from '#forms/home/homeRows';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

function jobLine({ rnumber, rtitle, rfirst, rlast }: HomeEntry['removal']): string {
  return strings.arrayToString(' - ', [rnumber, strings.arrayToString(' ', [rtitle, rfirst, rlast])]);
}

export function row({ diary, removal }: HomeEntry): TemplateResult {
  const isCancelled = /^[cl]$/i.test(removal.rstatus ?? '');
  const look = isCancelled ? 'homeFaded' : '';
  return html`
    ${diary.ddtime ? html`<time class=${look}>${diary.ddtime}</time>` : nothing}
    <div>
      <b class=${look}>${diary.dddesc}</b>
      ${removal.rnumber ? html`<span class="homeText">${jobLine(removal)}</span>` : nothing}
      ${isCancelled ? html`<span class="state homeCancelled">${icon('void')}${translate('CANCELLED')}</span>` : nothing}
    </div>
    ${icon('next')}`;
}
