/*
 * Draws every waybill of the form in full, one below the other, without the usual list.
 */
import { html, nothing } from 'lit';
import { emptyMessage } from '#core/view/lists/emptyMessage';
import { page } from '#core/view/pages/page';
import { waybillDetailsForm as form } from '#forms/jobs/waybills/waybillDetailsForm';
import { noWaybills } from '#templates/jobs/listNotes';
import { waybillDetailsTemplate } from '#templates/jobs/waybillDetailsTemplate';
import '#styles/work/jobs.css';

export default page(form, { title: 'Waybill Details', forceTitle: true }, () => {
  const { rows, isLoaded } = form.details;
  // Rows are shown as soon as there are any. The empty message waits for `isLoaded`, so it doesn't
  // appear during loading.
  return html`${rows.length ? rows.map(waybillDetailsTemplate) : isLoaded ? emptyMessage(noWaybills) : nothing}`;
});
