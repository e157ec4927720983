import { html, nothing } from 'lit';
import type { DataSource } from '#core/view/lists/dataSource';
import { translate } from '#session/language/translation';

/** Stands in for a list that has no rows at all. */
export const noRows = <T extends object>(source: DataSource<T>, heading: string, why: string) =>
  source.isFilled && !source.rows.length
    ? html`<div class="empty"><h2>${translate(heading)}</h2><p>${translate(why)}</p></div>`
    : nothing;

export const noWaybills = <T extends object>(source: DataSource<T>) =>
  noRows(source, 'No Waybills', 'No Waybills match the current search criteria');

/** Only the first page of a list shows: nobody may take it for all there is. */
export const firstPageOnly = <T extends object>({ view, rows }: DataSource<T>) =>
  view.length && view.length < rows.length
    ? html`<p class="empty">${translate('Showing %1 of %2 records', [view.length, rows.length])}</p>`
    : nothing;
