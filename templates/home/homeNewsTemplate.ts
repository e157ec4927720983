/*
 * Renders a diary entry as a news row with a headline, a date with time and a preview of the text.
 * The text becomes HTML before it is shortened, so the cut is made by the function that handles
 * markup, and richText receives the shortened result.
 */
import { html, type TemplateResult } from 'lit';
import { helper } from '#core/view/controls/helper';
import { icon } from '#core/view/controls/icons';
import { richText } from '#core/view/controls/richText';
import type { Diary } from '#database/rows';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { shortenMarkup } from '#values/text/shorten';

export const row = ({ ddcomment, dddateiso, ddtime, dddebrief }: Diary): TemplateResult => html`
  <div>
    <b>${ddcomment}</b>
    <span class="sub">${dates.display(dddateiso)}  ${measures.clock(ddtime)}</span>
    <div class="homeText">${richText(shortenMarkup(helper.toHtml(dddebrief), 70, 69))}</div>
  </div>
  ${icon('next')}`;
