/*
 * Lets the user tick records and act on them through the form's commands, with filters above the
 * list. The set form.ticked is the shared state: row taps, the tick box of a row and "Select all"
 * in a header change it, and the boxes are drawn from it.
 */
import '#styles/core/tools.css';
import { html, nothing } from 'lit';
import { buttonGroup, toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { checkboxInput } from '#core/view/controls/inputs';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import type { DeletableRecord } from '#forms/tools/deletion/deletable';
import { deleteForm as form } from '#forms/tools/deletion/deleteForm';
import { translate } from '#session/language/translation';

const { ticked } = form;

/**
 * "Select all" covers the rows passed to this header and is ticked when each of them is: with two
 * of three ticked it stays off. The size check comes first because every() is true for an empty
 * array, which would show a tick with nothing selected.
 */
const header = (type: string, rows: readonly DeletableRecord[]) => html`
  <span>${translate(type)} (${rows.length})</span>
  ${checkboxInput({
    label: 'Select all',
    value: ticked.size > 0 && rows.every(({ tableID }) => ticked.has(tableID)),
    onChange: (areTicked) => form.updateAllRadios(rows, areTicked),
  })}`;

/**
 * Empty lines are dropped, so they leave no blank spans. An unsentCount of 0 shows no warning.
 */
const row = ({ title, lines, unsentCount }: DeletableRecord) => html`
  <div>
    <b>${title}</b>
    ${lines.filter(Boolean).map((line) => html`<span class="sub">${line}</span>`)}
    ${unsentCount ? html`<span class="state deleteUnsent">${icon('problem')}${translate('Not sent: %1', unsentCount)}</span>` : nothing}
  </div>`;

const actions = ({ tableID: id, title }: DeletableRecord) =>
  checkboxInput({ label: title, value: ticked.has(id), onChange: (isTicked) => ticked.set([id], isTicked) });

const deleteListTemplate = { header, row, actions };

export default page(
  form,
  { title: 'Deletion' },
  () => html`
    ${toolbar(form.commands)}
    ${buttonGroup(form.filters)}
    ${list('deleteList', {
      rows: form.records,
      template: deleteListTemplate,
      onTap: ({ tableID }) => form.ticked.toggle(tableID),
      searchable: true,
      emptyText: 'There are no records of the selected type',
    })}`,
);
