import '#styles/work/materials.css';
import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import type { MaterialRow } from '#forms/materials/materialRows';
import { materialsForm } from '#forms/materials/materialsForm';
import { materialLines } from '#forms/materials/materialsList';
import { isClient } from '#forms/materials/materialViews';
import * as template from '#templates/materials/materialsListTemplate';

const selectLine = (line: MaterialRow) => materialLines.select(line);

const noMaterials = ['No Materials', 'No materials match the current search criteria'] as const;

export default page(
  materialsForm,
  {
    title: 'Materials',
    forceTitle: ({ forcetitle }) => !!forcetitle,
    needsJob: ({ isJob }) => isJob === 'true',
    fillsScreen: true,
  },
  () => html`
    ${isClient() ? nothing : toolbar(materialsForm.commands)}
    <div class="pane materialsPane">
      ${list('materialsList', { rows: materialLines, template, onTap: isClient() ? undefined : selectLine, className: 'flush fixedHeaders materials', emptyText: noMaterials })}
    </div>`,
);
