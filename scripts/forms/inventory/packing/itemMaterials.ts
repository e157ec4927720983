import '#styles/work/packing.css';
import { html } from 'lit';
import { autoShowCommand } from '#core/condition/autoShow';
import { titleWithItem } from '#core/condition/draft';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { button } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { ReferenceData } from '#database/rows';
import { applyCountedMaterials, type PackingColumns } from '#records/items/packing/packList';
import { addPackingChange } from '#records/items/packing/repack';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { changeItems, getDifferences } from '../items/changeLines';
import { inventoryItems } from '../state/lines';
import { PackCounters } from './packCounters';

const ONE_MATERIAL_ONLY_TEXT =
  'Your System is only set up for one Pack Type. Please remove existing pack types before adding a new one.';

export function createCounterLookup(counters: PackCounters) {
  const addOne = (code: string) => {
    const isAdded = counters.incPacking(code);
    return isAdded || message.alert(ONE_MATERIAL_ONLY_TEXT, { title: 'One Pack type Only' });
  };
  const packingListTemplate: RowTemplate<ReferenceData> = {
    row: ({ cdesc: name }) => html`<div>${translate(name)}</div>`,
    rowClass: ({ ccode: code }) => `packRow ${counters.isCounted(code) ? 'packCounted' : ''}`,
    actions({ ccode: code, cdesc }) {
      const name = translate(cdesc);
      const isCounted = counters.isCounted(code);
      const clear = () => counters.clear(code);
      return html`
        ${button({ text: `${translate('Clear')} ${name}`, icon: 'trash', iconOnly: true, visible: isCounted, run: clear })}
        <button type="button" data-repeats class="packCounter ${isCounted ? '' : 'quiet'}" aria-label="${name} +"
          @click=${() => addOne(code)}><output>${strings.num(counters.shownQuantity(code))}</output></button>`;
    },
  };
  return { template: packingListTemplate, boxes: 'large', saveButton: true } as const;
}

/**
 * `before` and `after` are the materials when the dialog was opened and closed. Several items get the same quantity.
 */
export const savePacking = (ids: readonly number[], before: PackingColumns, after: PackingColumns): Promise<void> =>
  changeItems(ids, (stored) => {
    const hasSeveralItems = ids.length > 1;
    const packing = applyCountedMaterials(stored, before, after, hasSeveralItems);
    const hasChanged = Object.keys(getDifferences(packing, stored)).length > 0;
    return hasChanged ? addPackingChange(packing, stored) : {};
  });

export async function editPacking(id: number): Promise<void> {
  const item = await inventoryItems.read(id);
  if (!item) return;
  const { rccubetot: totalVolume } = item;
  const counters = new PackCounters();
  counters.load(item, totalVolume);
  const isSaved = await globalLookup.pickMany({
    ...createCounterLookup(counters),
    kind: 'Packing',
    title: titleWithItem('Item Materials', item),
    sort: 'csort',
    commands: [autoShowCommand('ShowPackingAddingInventory')],
  });
  if (isSaved) await savePacking([id], item, counters.packing);
}
