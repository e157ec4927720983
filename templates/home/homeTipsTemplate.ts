/*
 * Renders a code as a tip row with its description and comment. The comment is converted to HTML
 * before it is translated, so translate receives the converted text, not the stored one.
 */
import { html, type TemplateResult } from 'lit';
import { helper } from '#core/view/controls/helper';
import { icon } from '#core/view/controls/icons';
import { richText } from '#core/view/controls/richText';
import type { Code } from '#database/rows';
import { translate } from '#session/language/translation';

export const row = ({ cdesc, ccomments }: Code): TemplateResult => html`
  <div>
    <b>${translate(cdesc)}</b>
    <div class="homeText">${richText(translate(helper.toHtml(ccomments)))}</div>
  </div>
  ${icon('next')}`;
