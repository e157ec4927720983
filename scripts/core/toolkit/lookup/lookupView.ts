import { html, nothing, type TemplateResult } from 'lit';
import { button } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { list, searchBox } from '#core/view/lists/list';
import type { RowTemplate } from '#core/view/lists/listRow';
import { translate } from '#session/language/translation';
import { alphabet } from './alphabet';
import { type AnyLookupOptions, isHighlighted, isSeparator } from './entries';
import type { OpenLookup } from './openLookup';
import { rowTexts } from './wording';

/** The content of a row in the list of a lookup, if the caller has no template for the rows. */
function standardRow(options: AnyLookupOptions, row: object): TemplateResult {
  const { short, line, subline } = rowTexts(options, row);
  return html`
    ${short ? html`<span class="lookupShort">${short}:</span>` : nothing}
    <div>${isHighlighted(row) ? html`<b>${line}</b>` : line} ${subline ? html`<small class="sub">${subline}</small>` : nothing}</div>`;
}

/** The icon that shows whether the user has chosen a row. */
const tickIcon = (isTicked: boolean) => html`
  <span class="lookupTick" role=${isTicked ? 'img' : nothing} aria-label=${isTicked ? translate('Selected') : nothing}>
    ${icon(isTicked ? 'ticked' : 'unticked')}
  </span>`;

/**
 * Returns the template that draws the rows of a lookup, a dialog in which the user chooses from a list. With
 * `isMultiple`, they can choose several rows, and each row shows whether it is ticked.
 */
function globalLookupListTemplate(lookup: OpenLookup, isMultiple: boolean): RowTemplate<object> {
  const ownTemplate = lookup.options.template as RowTemplate<object> | undefined;
  // Rows with controls of their own (`actions`) have a stepper ("+" and "−") instead of a tick.
  const hasTicks = isMultiple && !ownTemplate?.actions;
  const tickClass = (row: object) => (hasTicks && lookup.isTicked(row) ? 'selected' : '');
  return {
    ...ownTemplate,
    rowClass: (row) => `${ownTemplate?.rowClass?.(row) ?? ''} ${tickClass(row)}`,
    row: (row) => {
      if (isSeparator(row)) return html`<hr>`;
      const content = ownTemplate ? ownTemplate.row(row) : standardRow(lookup.options, row);
      return html`${hasTicks ? tickIcon(lookup.isTicked(row)) : nothing} ${content}`;
    },
  };
}

/** Whether the list can be downloaded again from the server. Packing materials and groups of furniture can't. */
const canRefresh = ({ kind, title, rows, isAlternate }: AnyLookupOptions): boolean =>
  !!kind && kind !== 'Packing' && title !== 'Furniture Group' && !(rows && isAlternate);

/**
 * Returns a function that draws the content of a lookup, a dialog in which the user chooses from a list: the search
 * box, the list, and the alphabet beside a long list. With `isMultiple`, they can choose several rows.
 */
export function lookupView(
  lookup: OpenLookup,
  isMultiple: boolean,
  onTap: (row: object) => void,
): () => TemplateResult {
  const { options, visibleRows } = lookup;
  const template = globalLookupListTemplate(lookup, isMultiple);
  const className = `${options.action ? 'action' : ''} ${options.boxes ? 'boxes' : ''} ${options.boxes === 'large' ? 'large' : ''}`;
  const refreshCommand = {
    text: 'Refresh',
    icon: 'refresh',
    iconOnly: true,
    visible: canRefresh(options),
    run: () => lookup.refresh(),
  };
  const emptyText = () =>
    lookup.searchText ? translate('Nothing found for "%1".', lookup.searchText) : 'There is nothing to choose from.';
  // At first, a long list only has the rows that fit on the screen.
  const onScroll = ({ target }: Event) => (target as Element).scrollTop && lookup.showAllRows();
  return () => html`
    <div class="lookup ${className}">
      <div class="lookupField">${searchBox(lookup)}${button(refreshCommand)}</div>
      <div class="lookupBody">
        <div class="lookupScroller" @scroll=${onScroll}>
          ${list('globalLookupList', { rows: visibleRows, template, onTap, emptyText: emptyText() })}
        </div>
        ${options.useAlpha ? alphabet('globalLookupAlphabet', (letter) => lookup.alphaSelect(letter)) : nothing}
      </div>
    </div>`;
}
