import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import { checkboxInput } from '#core/view/controls/inputs';
import type { Deletable } from '#forms/tools/deletion/deletable';
import { deleteForm } from '#forms/tools/deletion/deleteForm';
import { translate } from '#session/language/translation';

const { ticked } = deleteForm;

export const header = (type: string, rows: readonly Deletable[]) => html`
  <span>${translate(type)} (${rows.length})</span>
  ${checkboxInput({
    label: 'Select all',
    value: ticked.size > 0 && rows.every(({ tableID }) => ticked.has(tableID)),
    change: (on) => deleteForm.updateAllRadios(rows, on),
  })}`;

export const row = ({ title, lines, unsent }: Deletable) => html`
  <div>
    <b>${title}</b>
    ${lines.filter(Boolean).map((line) => html`<span class="sub">${line}</span>`)}
    ${unsent ? html`<span class="state deleteUnsent">${icon('problem')}${translate('Not sent: %1', unsent)}</span>` : nothing}
  </div>`;

export const actions = ({ tableID, title }: Deletable) =>
  checkboxInput({ label: title, value: ticked.has(tableID), change: (on) => ticked.set([tableID], on) });
