import '#styles/ground/tools.css';
import { html } from 'lit';
import { buttonGroup, toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { deleteForm as form } from '#forms/tools/deletion/deleteForm';
import * as deleteListTemplate from '#templates/tools/deleteListTemplate';

export default page(
  form,
  { title: 'Deletion' },
  () => html`
    ${toolbar(form.commands)}
    ${buttonGroup(form.filters)}
    ${list('deleteList', {
      rows: form.records,
      template: deleteListTemplate,
      tap: ({ tableID }) => form.ticked.toggle(tableID),
      searchable: true,
      empty: 'There are no records of the selected type',
    })}`,
);
