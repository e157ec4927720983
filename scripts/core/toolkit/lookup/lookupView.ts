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

function standardRow(entries: AnyLookupEntries, row: object): TemplateResult {
  const { short, line, subline } = rowTexts(entries, row);
  return html`
    ${short ? html`<span class="lookupShort">${short}:</span>` : nothing}
    <div>${isHighlighted(row) ? html`<b>${line}</b>` : line} ${subline ? html`<small class="sub">${subline}</small>` : nothing}</div>`;
}

const tick = (isTicked: boolean) => html`
  <span class="lookupTick" role=${isTicked ? 'img' : nothing} aria-label=${isTicked ? translate('Selected') : nothing}>
    ${icon(isTicked ? 'ticked' : 'unticked')}
  </span>`;

function globalLookupListTemplate(lookup: OpenLookup, isMultiple: boolean): RowTemplate<object> {
  const own = lookup.entries.template as RowTemplate<object> | undefined;
  // Rows with controls of their own are counted, not ticked.
  const hasTicks = isMultiple && !own?.actions;
  return {
    ...own,
    rowClass: (row) => `${own?.rowClass?.(row) ?? ''} ${hasTicks && lookup.isTicked(row) ? 'selected' : ''}`,
    row: (row) =>
      isSeparator(row)
        ? html`<hr>`
        : html`${hasTicks ? tick(lookup.isTicked(row)) : nothing} ${own ? own.row(row) : standardRow(lookup.entries, row)}`,
  };
}

const canRefresh = ({ kind, title, rows, isAlternate }: AnyLookupEntries): boolean =>
  !!kind && kind !== 'Packing' && title !== 'Furniture Group' && !(rows && isAlternate);

/** Answers what draws the lookup's body. */
export function lookupView(lookup: OpenLookup, isMultiple: boolean, tap: (row: object) => void): () => TemplateResult {
  const { entries, visibleRows: rows } = lookup;
  const template = globalLookupListTemplate(lookup, isMultiple);
  const look = `${entries.action ? 'action' : ''} ${entries.boxes ? 'boxes' : ''} ${entries.boxes === 'large' ? 'large' : ''}`;
  const refresh = {
    text: 'Refresh',
    icon: 'refresh',
    iconOnly: true,
    visible: canRefresh(entries),
    run: () => lookup.refresh(),
  };
  const empty = () =>
    lookup.searchText ? translate('Nothing found for "%1".', lookup.searchText) : 'There is nothing to choose from.';
  return () => html`
    <div class="lookup ${look}">
      <div class="lookupField">${searchBox(lookup)}${button(refresh)}</div>
      <div class="lookupBody">
        <div class="lookupScroller" @scroll=${({ target }: Event) => (target as Element).scrollTop && lookup.listAll()}>
          ${list('globalLookupList', { rows, template, onTap: tap, emptyText: empty() })}
        </div>
        ${entries.useAlpha ? alphabet('globalLookupAlphabet', (letter) => lookup.alphaSelect(letter)) : nothing}
      </div>
    </div>`;
}
