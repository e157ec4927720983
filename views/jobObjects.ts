import '#styles/warehouse.css';
import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { jobObjectsForm as form } from '#forms/warehouse/job/jobObjectsForm';
import * as objectsJobTemplate from '#templates/warehouse/objectsJobTemplate';

export default page(
  form,
  { title: 'Objects', forceTitle: true, needsJob: true },
  () => html`
    ${toolbar(form.commands)}
    ${list('jobObjectsList', {
      rows: form.lines,
      template: objectsJobTemplate,
      tap: (line) => form.lines.select(line),
      searchable: true,
      empty: 'This job has no objects.',
    })}`,
);
