import { html, type TemplateResult } from 'lit';
import { richText } from '#core/view/controls/richText';
import type { Code } from '#database/rows';
import { translate } from '#session/language/translation';
import { helper } from '#values/helper';

export const helpDetailsTemplate = ({ cdesc, ccomments }: Code): TemplateResult => html`
  <h2>${translate(cdesc)}</h2>
  <div class="readingText">${richText(helper.toHtml(translate(ccomments || 'Under Construction . . .')))}</div>`;
