/*
 * Shows a news item: `ddcomment` as a plain text heading, and `dddebrief` converted to HTML before
 * `richText` renders it.
 */
import { html, type TemplateResult } from 'lit';
import { richText } from '#core/view/controls/richText';
import type { Diary } from '#database/rows';
import { helper } from '#values/helper';

export const newsDetailsTemplate = ({ ddcomment, dddebrief }: Diary): TemplateResult => html`
  <h2>${ddcomment}</h2>
  <div class="readingText">${richText(helper.toHtml(dddebrief))}</div>`;
