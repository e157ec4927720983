/*
 * Lists the objects of a job with tick boxes, for the commands in the toolbar. The ticks are kept
 * as line ids in form.tickedLineIds, which the rows and the headings share, while a tap on a row
 * selects the line.
 */
import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import type { RowTemplate } from '#core/view/lists/listRow';
import { page } from '#core/view/pages/page';
import { jobObjectsForm as form } from '#forms/warehouse/job/jobObjectsForm';
import type { ObjectLine } from '#forms/warehouse/records/objectRecords';
import * as objectsJobTemplate from '#templates/warehouse/objectsJobTemplate';
import { groupTickBox, tickHeading } from '#templates/warehouse/tickedRows';

/**
 * The shared template is spread first, so the actions and header given here replace its own. A row
 * passes its single id, a heading the ids of its lines.
 */
const template: RowTemplate<ObjectLine> = {
  ...objectsJobTemplate,
  actions: (line) => groupTickBox(form.tickedLineIds, [line.tableID], line.rcbarcode),
  header: (_value, lines) =>
    tickHeading(
      'Objects',
      form.tickedLineIds,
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
      onTap: (line) => form.lines.select(line),
      searchable: true,
      emptyText: 'This job has no objects.',
    })}`,
);
