import { html, nothing, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';
import { richText } from '#core/view/controls/richText';
import type { HelpLine } from '#forms/help/helpEntries';
import { translate } from '#session/language/translation';
import { helper } from '#values/helper';

export const look = ({ entry }: HelpLine): string => (entry ? 'helpEntry' : '');

export function row({ section, entry, isOpen }: HelpLine): TemplateResult {
  const marker = icon(isOpen ? 'minus' : 'plus');
  if (!entry) return html`<div><b>${translate(section)}</b></div>${marker}`;
  const title = translate(entry.cdesc);
  if (entry.ckeyaction !== 'HowTo') return html`${icon(entry.cmethod || 'help')}<div>${title}</div>${icon('next')}`;
  return html`
    ${marker}
    <div>${title}</div>
    ${isOpen ? html`<div class="readingText">${richText(helper.toHtml(translate(entry.ccomments)))}</div>` : nothing}`;
}
