import { signal } from '@preact/signals-core';
import { html, nothing } from 'lit';
import { type Command, toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { confirmDiscard } from '#core/view/dialogs/confirmDiscard';
import { modals } from '#core/view/dialogs/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list, searchBox } from '#core/view/lists/list';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { ReferenceData } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { code } from '#records/codes/code';
import { materialTypes } from '#records/items/materials/quantities';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { ALL_TYPES, materialTypesOf } from './materialsList';

const iconsByType: Partial<Record<string, string>> = { LABOUR: 'client', VEHICLE: 'highway', PACKING: 'packing' };

function materialRow({ ctype, cdesc: description, cnumber: number }: ReferenceData, isTicked: boolean) {
  const type = ctype.toUpperCase();
  const name = !description || type === 'LABOUR' ? number : translate(description);
  return html`
    <span role=${isTicked ? 'img' : nothing} aria-label=${isTicked ? translate('Selected') : nothing} class="materialsTick">
      ${icon(isTicked ? 'ticked' : 'unticked')}
    </span>
    <span class="materialsKind">${iconsByType[type] ? icon(iconsByType[type]) : nothing}</span>
    <div>${type === 'CONTAINER' ? `${number}: ${name}` : name}</div>`;
}

export const chooseMaterialType = (): Promise<string | undefined> =>
  showActionSheet([ALL_TYPES, ...materialTypes().split(',')]);

/** If there is only one type, the button always has its name. */
export const typeCaption = (selectedType: string): string =>
  materialTypes().includes(',') ? selectedType : materialTypes();

async function readMaterials(type: string): Promise<ReferenceData[]> {
  const { rtype: jobType } = current.removal;
  const materials = await code.get({ type: materialTypesOf(type), ...omitBlank({ showccopt: jobType }) });
  return code.branchFilter(materials);
}

/** Materials stay ticked while the list shows another type. Returns undefined if the user cancels. */
export async function pickMaterials(): Promise<readonly ReferenceData[] | undefined> {
  const rows = new DataSource<ReferenceData>({ sort: [{ by: 'csort' }, { by: 'cdesc' }], search: ['cdesc'] });
  const selectedType = signal(ALL_TYPES);
  const tickedMaterials = signal<readonly ReferenceData[]>([]);
  const isTicked = (row: ReferenceData) => tickedMaterials.value.some(({ tableID }) => tableID === row.tableID);
  const toggleTick = (row: ReferenceData) => {
    tickedMaterials.value = isTicked(row)
      ? tickedMaterials.value.filter(({ tableID }) => tableID !== row.tableID)
      : [...tickedMaterials.value, row];
  };
  async function loadType(type?: string): Promise<void> {
    if (!type) return;
    selectedType.value = type;
    await rows.load(readMaterials(type));
  }
  const typeCommands: Command[] = [
    { text: 'All', run: () => loadType(ALL_TYPES) },
    { text: () => typeCaption(selectedType.value), icon: 'filter', run: () => chooseMaterialType().then(loadType) },
  ];
  const template: RowTemplate<ReferenceData> = {
    row: (material) => materialRow(material, isTicked(material)),
    rowClass: (material) => (isTicked(material) ? 'selected' : ''),
  };
  await loadType(ALL_TYPES);
  return modals.show<readonly ReferenceData[]>((close) => ({
    id: 'addMaterials',
    onBack: async () => (await confirmDiscard(() => !!tickedMaterials.value.length)) && close(),
    layout: 'tall',
    title: 'Add Materials',
    content: html`
      ${toolbar(typeCommands)}${searchBox(rows)}
      <div class="pane">${list('addMaterialsList', { rows, template, onTap: toggleTick, emptyText: 'There is nothing to choose from.' })}</div>`,
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'Add', badge: tickedMaterials.value.length, run: () => close(tickedMaterials.value) },
    ],
  }));
}
