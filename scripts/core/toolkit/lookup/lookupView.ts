import { html, nothing, type TemplateResult } from 'lit';
import { button } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { list, searchBox } from '#core/view/lists/list';
import type { RowTemplate } from '#core/view/lists/listRow';
import { translate } from '#session/language/translation';
import { alphabet } from './alphabet';
import { type AnyLookupEntries, isHighlighted, isSeparator } from './entries';
import type { OpenLookup } from './openLookup';
import { rowTexts } from './wording';

/** The content of a row, for lookups without a template of their own. */
function standardRow(entries: AnyLookupEntries, row: object): TemplateResult {
  const { short, line, subline } = rowTexts(entries, row);
  return html`
    ${short ? html`<span class="lookupShort">${short}:</span>` : nothing}
    <div>${isHighlighted(row) ? html`<b>${line}</b>` : line} ${subline ? html`<small class="sub">${subline}</small>` : nothing}</div>`;
}

const tickIcon = (isTicked: boolean) => html`
  <span class="lookupTick" role=${isTicked ? 'img' : nothing} aria-label=${isTicked ? translate('Selected') : nothing}>
    ${icon(isTicked ? 'ticked' : 'unticked')}
  </span>`;

/** Returns the template for the rows. If several can be chosen, each row shows whether it is ticked. */
function globalLookupListTemplate(lookup: OpenLookup, isMultiple: boolean): RowTemplate<object> {
  const ownTemplate = lookup.entries.template as RowTemplate<object> | undefined;
  // Rows with controls of their own have a counter instead of a tick.
  const hasTicks = isMultiple && !ownTemplate?.actions;
  return {
    ...ownTemplate,
    rowClass: (row) => `${ownTemplate?.rowClass?.(row) ?? ''} ${hasTicks && lookup.isTicked(row) ? 'selected' : ''}`,
    row: (row) => {
      if (isSeparator(row)) return html`<hr>`;
      const content = ownTemplate ? ownTemplate.row(row) : standardRow(lookup.entries, row);
      return html`${hasTicks ? tickIcon(lookup.isTicked(row)) : nothing} ${content}`;
    },
  };
}

const canRefresh = ({ kind, title, rows, isAlternate }: AnyLookupEntries): boolean =>
  !!kind && kind !== 'Packing' && title !== 'Furniture Group' && !(rows && isAlternate);

/** Returns a function that draws the lookup: the search box, the list, and the alphabet. */
export function lookupView(
  lookup: OpenLookup,
  isMultiple: boolean,
  onTap: (row: object) => void,
): () => TemplateResult {
  const { entries, visibleRows } = lookup;
  const template = globalLookupListTemplate(lookup, isMultiple);
  const className = `${entries.action ? 'action' : ''} ${entries.boxes ? 'boxes' : ''} ${entries.boxes === 'large' ? 'large' : ''}`;
  const refreshCommand = {
    text: 'Refresh',
    icon: 'refresh',
    iconOnly: true,
    visible: canRefresh(entries),
    run: () => lookup.refresh(),
  };
  const emptyText = () =>
    lookup.searchText ? translate('Nothing found for "%1".', lookup.searchText) : 'There is nothing to choose from.';
  return () => html`
    <div class="lookup ${className}">
      <div class="lookupField">${searchBox(lookup)}${button(refreshCommand)}</div>
      <div class="lookupBody">
        <div class="lookupScroller" @scroll=${({ target }: Event) => (target as Element).scrollTop && lookup.showAllRows()}>
          ${list('globalLookupList', { rows: visibleRows, template, onTap, emptyText: emptyText() })}
        </div>
        ${entries.useAlpha ? alphabet('globalLookupAlphabet', (letter) => lookup.alphaSelect(letter)) : nothing}
      </div>
    </div>`;
}
