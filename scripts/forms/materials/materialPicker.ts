import { signal } from '@preact/signals-core';
import { html, nothing } from 'lit';
import { type Command, toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { choose } from '#core/view/dialogs/actionSheet';
import { confirmDiscard } from '#core/view/dialogs/confirmDiscard';
import { modals } from '#core/view/dialogs/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list, searchBox } from '#core/view/lists/list';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { Code } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { code } from '#records/codes/code';
import { materialTypes } from '#records/items/materials/quantities';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { ALL_TYPES, typesOf } from './materialsList';

const icons: Partial<Record<string, string>> = { LABOUR: 'client', VEHICLE: 'highway', PACKING: 'packing' };

function row({ ctype, cdesc, cnumber }: Code, isMarked: boolean) {
  const type = ctype.toUpperCase();
  const name = !cdesc || type === 'LABOUR' ? cnumber : translate(cdesc);
  return html`
    <span role=${isMarked ? 'img' : nothing} aria-label=${isMarked ? translate('Selected') : nothing} class="materialsTick">
      ${icon(isMarked ? 'ticked' : 'unticked')}
    </span>
    <span class="materialsKind">${icons[type] ? icon(icons[type]) : nothing}</span>
    <div>${type === 'CONTAINER' ? `${cnumber}: ${name}` : name}</div>`;
}

export const chooseMaterialType = (): Promise<string | undefined> => choose([ALL_TYPES, ...materialTypes().split(',')]);

export const typeCaption = (choice: string): string => (materialTypes().includes(',') ? choice : materialTypes());

const readCodes = async (choice: string): Promise<Code[]> =>
  code.branchFilter(await code.get({ type: typesOf(choice), ...omitBlank({ showccopt: current.removal.rtype }) }));

/** Answers the ticked materials in the order of ticking; they stay ticked while other types are looked through. */
export async function pickMaterials(): Promise<readonly Code[] | undefined> {
  const rows = new DataSource<Code>({ sort: [{ by: 'csort' }, { by: 'cdesc' }], search: ['cdesc'] });
  const [type, marked] = [signal(ALL_TYPES), signal<readonly Code[]>([])];
  const isMarked = (row: Code) => marked.value.some(({ tableID }) => tableID === row.tableID);
  const tap = (row: Code) => {
    marked.value = isMarked(row)
      ? marked.value.filter(({ tableID }) => tableID !== row.tableID)
      : [...marked.value, row];
  };
  async function loadCodes(choice?: string): Promise<void> {
    if (!choice) return;
    type.value = choice;
    await rows.load(readCodes(choice));
  }
  const filters: Command[] = [
    { text: 'All', run: () => loadCodes(ALL_TYPES) },
    { text: () => typeCaption(type.value), icon: 'filter', run: () => chooseMaterialType().then(loadCodes) },
  ];
  const template: RowTemplate<Code> = {
    row: (code) => row(code, isMarked(code)),
    rowClass: (code) => (isMarked(code) ? 'selected' : ''),
  };
  await loadCodes(ALL_TYPES);
  return modals.show<readonly Code[]>((close) => ({
    id: 'addMaterials',
    onBack: async () => (await confirmDiscard(() => !!marked.value.length)) && close(),
    layout: 'tall',
    title: 'Add Materials',
    content: html`
      ${toolbar(filters)}${searchBox(rows)}
      <div class="pane">${list('addMaterialsList', { rows, template, onTap: tap, emptyText: 'There is nothing to choose from.' })}</div>`,
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'Add', badge: marked.value.length, run: () => close(marked.value) },
    ],
  }));
}
