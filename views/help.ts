/*
 * Shows the help as tabs, a search box and a list of lines. The lines mix section headings with
 * entries, and a tap on either goes to form.open.
 */
import '#styles/shared/reading.css';
import { html, nothing } from 'lit';
import { buttonGroup } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { richText } from '#core/view/controls/richText';
import { list, searchBox } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import type { HelpRow } from '#forms/help/helpEntries';
import { helpForm as form } from '#forms/help/helpForm';
import { translate } from '#session/language/translation';
import { toHtml } from '#values/text/notes';

const rowClass = ({ entry }: HelpRow): string => (entry ? 'helpEntry' : '');

/**
 * Draws three kinds of row. A line without entry is a section heading with plus or minus; a
 * "HowTo" entry unfolds its text in place; other entries show their own icon, or "help" if they
 * have none, and an arrow.
 */
function row({ section, entry, isOpen }: HelpRow) {
  const toggleIcon = icon(isOpen ? 'minus' : 'plus');
  if (!entry) return html`<div><b>${translate(section)}</b></div>${toggleIcon}`;
  const { cdesc: name, ckeyaction: kind, cmethod: iconName, ccomments: text } = entry;
  const title = translate(name);
  const isTip = kind === 'HowTo';
  if (!isTip) return html`${icon(iconName || 'help')}<div>${title}</div>${icon('next')}`;
  return html`
    ${toggleIcon}
    <div>${title}</div>
    ${isOpen ? html`<div class="readingText">${richText(toHtml(translate(text)))}</div>` : nothing}`;
}

const helpListTemplate = { rowClass, row };

/**
 * The default parameter is evaluated at each call, so a render reads the present search text.
 */
const getEmptyText = ({ searchText } = form.entries): string =>
  searchText ? translate('Nothing found for "%1".', searchText) : 'The office has written no help of this kind.';

export default page(
  form,
  { title: 'Help' },
  () => html`
    ${buttonGroup(form.tabs)}
    ${searchBox(form.entries)}
    ${list('helpList', { rows: form.lines, template: helpListTemplate, onTap: form.open, emptyText: getEmptyText() })}`,
);
