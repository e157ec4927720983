import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import type { Template } from '#core/view/lists/listRow';
import { page } from '#core/view/pages/page';
import { jobObjectsForm as form } from '#forms/warehouse/job/jobObjectsForm';
import type { ObjectLine } from '#forms/warehouse/records/objectRecords';
import * as objectsJobTemplate from '#templates/warehouse/objectsJobTemplate';
import { boxFor, tickHeading } from '#templates/warehouse/ticks';

const template: Template<ObjectLine> = {
  ...objectsJobTemplate,
  actions: (line) => boxFor(form.ticks, [line.tableID], line.rcbarcode),
  header: (_value, lines) =>
    tickHeading(
      'Objects',
      form.ticks,
      lines.map(({ tableID }) => tableID),
    ),
};

export default page(
  form,
  { title: 'Objects', forceTitle: true, needsJob: true },
  () => html`
    ${toolbar(form.commands)}
    ${list('jobObjectsList', {
      rows: form.lines,
      template,
      tap: (line) => form.lines.select(line),
      searchable: true,
      empty: 'This job has no objects.',
    })}`,
);
