import { html, nothing } from 'lit';
import { button } from '#core/view/controls/commands';
import { scanInput } from '#core/view/controls/scanInput';
import { emptyNote } from '#core/view/lists/empty';
import { list } from '#core/view/lists/list';
import type { Template } from '#core/view/lists/listRow';
import { page } from '#core/view/pages/page';
import { objectsForm as form } from '#forms/warehouse/job/objectsForm';
import type { ObjectLine } from '#forms/warehouse/records/objectRecords';
import * as objectsJobTemplate from '#templates/warehouse/objectsJobTemplate';
import { boxFor, footBar, rowButtons, tickHeading } from '#templates/warehouse/ticks';

const template: Template<ObjectLine> = {
  ...objectsJobTemplate,
  actions: (line) => boxFor(form.ticks, [line.tableID], line.rcbarcode),
  expansion: (line) => (form.ticks.size ? nothing : rowButtons(form.rowCommands(line))),
};

const lines = () =>
  form.lines.isFilled && !form.lines.rows.length
    ? emptyNote(['No Objects', 'No Objects match the current search criteria'])
    : html`
      ${tickHeading(
        'Objects',
        form.ticks,
        form.lines.rows.map(({ tableID }) => tableID),
      )}
      ${list('objectsList', { rows: form.lines, template, tap: form.tap, empty: '' })}`;

export default page(
  form,
  { title: 'Objects', forceTitle: true, needsJob: true },
  () => html`
    ${scanInput({
      id: 'searchObjectBarcode',
      label: 'Barcode:',
      value: form.filter.text,
      input: (text) => Object.assign(form.filter, { text }),
      enter: form.get,
      beside: html`
        ${button({ text: 'Search', icon: 'search', iconOnly: true, run: form.search })}
        ${button({ text: 'Add', icon: 'plus', primary: true, run: form.add })}`,
    })}
    ${lines()}
    ${form.ticks.size ? footBar('objectsGroupTwo', form.tickedCommands) : nothing}`,
);
