/*
 * Draws an open lookup: the search box with its refresh button, the scrolling rows and, with
 * `useAlpha`, the letters beside them. `lookupView` prepares the row template and the command once
 * and returns a function that draws, which reads the search text again each time. The state stays
 * in the `OpenLookup`: scrolling, letters and refreshing call its methods, whereas a tap on a row
 * goes to `onTap` of the caller.
 */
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

function standardRow(options: AnyLookupOptions, row: object): TemplateResult {
  const { short, line, subline } = rowTexts(options, row);
  return html`
    ${short ? html`<span class="lookupShort">${short}:</span>` : nothing}
    <div>${isHighlighted(row) ? html`<b>${line}</b>` : line} ${subline ? html`<small class="sub">${subline}</small>` : nothing}</div>`;
}

/**
 * An unticked row gets neither role nor label, because `nothing` removes the attribute. Only the
 * ticked state is announced to screen readers.
 */
const tickIcon = (isTicked: boolean) => html`
  <span class="lookupTick" role=${isTicked ? 'img' : nothing} aria-label=${isTicked ? translate('Selected') : nothing}>
    ${icon(isTicked ? 'ticked' : 'unticked')}
  </span>`;

function globalLookupListTemplate(lookup: OpenLookup, isMultiple: boolean): RowTemplate<object> {
  const ownTemplate = lookup.options.template as RowTemplate<object> | undefined;
  // Rows with controls of their own (`actions`) have a stepper ("+" and "−") instead of a tick.
  const hasTicks = isMultiple && !ownTemplate?.actions;
  const tickClass = (row: object) => (hasTicks && lookup.isTicked(row) ? 'selected' : '');
  return {
    ...ownTemplate,
    // These two members must follow the spread. Otherwise, those of the caller's template would
    // replace them, and the ticks and separators would be lost.
    rowClass: (row) => `${ownTemplate?.rowClass?.(row) ?? ''} ${tickClass(row)}`,
    row: (row) => {
      // Separators are handled before the caller's template, which therefore never receives one.
      // They also get no tick.
      if (isSeparator(row)) return html`<hr>`;
      const content = ownTemplate ? ownTemplate.row(row) : standardRow(lookup.options, row);
      return html`${hasTicks ? tickIcon(lookup.isTicked(row)) : nothing} ${content}`;
    },
  };
}

/** Packing materials can't be refreshed, because a list of crates would show all of them afterwards. */
const canRefresh = ({ kind, title, rows, isAlternate }: AnyLookupOptions): boolean =>
  !!kind && kind !== 'Packing' && title !== 'Furniture Group' && !(rows && isAlternate);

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
  // This is a function because the search text changes after the view is created.
  const emptyText = () =>
    lookup.searchText ? translate('Nothing found for "%1".', lookup.searchText) : 'There is nothing to choose from.';
  // Scroll events at the very top are ignored, so moving the list back to its start doesn't load
  // the remaining rows. Later events cost little, as `showAllRows` does nothing once the list is
  // complete.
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
