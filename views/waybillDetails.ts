import { html, nothing } from 'lit';
import { emptyNote } from '#core/view/lists/empty';
import { page } from '#core/view/pages/page';
import { waybillDetailsForm as form } from '#forms/jobs/waybills/waybillDetailsForm';
import { noWaybills } from '#templates/jobs/listNotes';
import { waybillDetailsTemplate } from '#templates/jobs/waybillDetailsTemplate';
import '#styles/work/jobs.css';

export default page(form, { title: 'Waybill Details', forceTitle: true }, () => {
  const { rows, isFilled } = form.details;
  return html`${rows.length ? rows.map(waybillDetailsTemplate) : isFilled ? emptyNote(noWaybills) : nothing}`;
});
