import { html, nothing } from 'lit';
import type { DataSource } from '#core/view/lists/dataSource';
import { translate } from '#session/language/translation';

export const noWaybills = ['No Waybills', 'No Waybills match the current search criteria'] as const;

/** Only the first page of a list shows: nobody may take it for all there is. */
export const firstPageOnly = <T extends object>({ view, rows }: DataSource<T>) =>
  view.length && view.length < rows.length
    ? html`<p class="empty">${translate('Showing %1 of %2 records', [view.length, rows.length])}</p>`
    : nothing;
