import { html, nothing } from 'lit';
import { button } from '#core/view/controls/commands';
import { scanInput } from '#core/view/controls/scanInput';
import { emptyMessage } from '#core/view/lists/emptyMessage';
import { list } from '#core/view/lists/list';
import type { RowTemplate } from '#core/view/lists/listRow';
import { page } from '#core/view/pages/page';
import { objectsForm as form } from '#forms/warehouse/job/objectsForm';
import type { ObjectLine } from '#forms/warehouse/records/objectRecords';
import * as objectsJobTemplate from '#templates/warehouse/objectsJobTemplate';
import { bottomBar, groupTickBox, rowButtons, tickHeading } from '#templates/warehouse/tickedRows';

/** While objects are ticked, none has buttons of its own, because those at the bottom apply to all ticked ones. */
const template: RowTemplate<ObjectLine> = {
  ...objectsJobTemplate,
  actions: (line) => groupTickBox(form.tickedLineIds, [line.tableID], line.rcbarcode),
  expansion: (line) => (form.tickedLineIds.size ? nothing : rowButtons(form.rowCommands(line))),
};

const lineList = () =>
  form.lines.isLoaded && !form.lines.rows.length
    ? emptyMessage(['No Objects', 'No Objects match the current search criteria'])
    : html`
      ${tickHeading(
        'Objects',
        form.tickedLineIds,
        form.lines.rows.map(({ tableID }) => tableID),
      )}
      ${list('objectsList', { rows: form.lines, template, onTap: form.tap, emptyText: '' })}`;

export default page(
  form,
  { title: 'Objects', forceTitle: true, needsJob: true },
  () => html`
    ${scanInput({
      id: 'searchObjectBarcode',
      label: 'Barcode:',
      value: form.filter.text,
      onInput: (text) => Object.assign(form.filter, { text }),
      onEnter: form.get,
      extraControl: html`
        ${button({ text: 'Search', icon: 'search', iconOnly: true, run: form.search })}
        ${button({ text: 'Add', icon: 'plus', primary: true, run: form.add })}`,
    })}
    ${lineList()}
    ${form.tickedLineIds.size ? bottomBar('objectsGroupTwo', form.tickedCommands) : nothing}`,
);
