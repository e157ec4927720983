/*
 * Renders a diary entry as a news row. The date is formatted, but the time is shown as it is
 * stored. The text is converted to HTML, then shortened as markup and finally passed to richText,
 * in that order.
 */
import { html, type TemplateResult } from 'lit';
import { dates } from '../scripts/core/session/dates';
import { helper } from '../scripts/core/session/helper';
import { icon } from '../scripts/core/view/icons';
import { richText } from '../scripts/core/view/richText';
import type { Diary } from '../scripts/database/rows';
import { shortenMarkup } from '../scripts/forms/homeText';

export const row = ({ ddcomment, dddateiso, ddtime, dddebrief }: Diary): TemplateResult => html`
  <div>
    <b>${ddcomment}</b>
    <span class="sub">${dates.display(dddateiso)}  ${ddtime}</span>
    <div class="homeText">${richText(shortenMarkup(helper.toHtml(dddebrief), 70, 69))}</div>
  </div>
  ${icon('next')}`;
