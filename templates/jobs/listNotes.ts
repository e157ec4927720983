/*
 * Holds the notes that accompany a list: the title and text for a lack of waybills, and a count
 * for a list that's only partly shown.
 */
import { html, nothing } from 'lit';
import type { DataSource } from '#core/view/lists/dataSource';
import { translate } from '#session/language/translation';

export const noWaybills = ['No Waybills', 'No Waybills match the current search criteria'] as const;

/**
 * With 50 of 120 rows visible, the note says "Showing 50 of 120 records". If none or all of them
 * are visible, nothing is rendered.
 */
export const firstPageNote = <T extends object>({ visibleRows, rows }: DataSource<T>) =>
  visibleRows.length && visibleRows.length < rows.length
    ? html`<p class="empty">${translate('Showing %1 of %2 records', [visibleRows.length, rows.length])}</p>`
    : nothing;
