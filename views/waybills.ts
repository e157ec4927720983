/*
 * Shows the waybills that were found as a searchable list and passes a tapped one to
 * `form.searchSelect`. The note below the list receives the whole collection, not just its rows,
 * and decides from it what to show.
 */
import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { waybillsForm as form } from '#forms/jobs/waybills/waybillsForm';
import { firstPageNote, noWaybills } from '#templates/jobs/listNotes';
import * as waybillsTemplate from '#templates/jobs/waybillsTemplate';

export default page(
  form,
  { title: 'Waybill Search', forceTitle: true },
  () => html`
    ${toolbar(form.commands)}
    ${list('waybillsList', {
      rows: form.waybills,
      template: waybillsTemplate,
      onTap: form.searchSelect,
      searchable: true,
      emptyText: noWaybills,
    })}
    ${firstPageNote(form.waybills)}`,
);
