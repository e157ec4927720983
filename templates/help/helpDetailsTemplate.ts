import { html, type TemplateResult } from 'lit';
import { richText } from '#core/view/controls/richText';
import type { Code } from '#database/rows';
import { helper } from '#values/helper';

export const helpDetailsTemplate = ({ cdesc, ccomments }: Code): TemplateResult => html`
  <h2>${cdesc}</h2>
  <div class="readingText">${richText(helper.toHtml(ccomments || 'Under Construction . . .'))}</div>`;
