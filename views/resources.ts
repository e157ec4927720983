import { html } from 'lit';
import { buttonGroup, toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { resourcesForm } from '#forms/timesheet/resources/resourcesForm';
import * as resourceListTemplate from '#templates/timesheet/resourceListTemplate';

const { lines, types, commands } = resourcesForm;

export default page(
  resourcesForm,
  { title: 'Resources', needsJob: true },
  () => html`
    ${toolbar(commands)}${buttonGroup(types)}
    ${list('resourceList', {
      rows: lines,
      template: resourceListTemplate,
      onTap: (line) => lines.select(line),
      emptyText: 'This job has no such resources yet.',
    })}`,
);
