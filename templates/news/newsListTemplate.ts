import { html, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';
import { richText } from '#core/view/controls/richText';
import type { Diary } from '#database/rows';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { helper } from '#values/helper';
import { shortenMarkup } from '#values/text/shorten';

export const row = ({ ddcomment, dddateiso, ddtime, dddebrief }: Diary): TemplateResult => html`
  <div>
    <b>${ddcomment}</b>
    <span class="sub">${dates.display(dddateiso)} @ ${measures.clock(ddtime)}</span>
    <div class="readingText">${richText(shortenMarkup(helper.toHtml(dddebrief), 150, 149))}</div>
  </div>
  ${icon('next')}`;
