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

/** The message if the user adds a second packing material, but the company allows only one for each item. */
const ONE_MATERIAL_ONLY_TEXT =
  'Your System is only set up for one Pack Type. Please remove existing pack types before adding a new one.';

/**
 * Returns the options for a pick list in which the user counts packing materials, such as cartons. Each material has a
 * button that shows its quantity and adds one, and a button that clears it.
 */
export function createCounterLookup(counters: PackCounters) {
  const addOne = (code: string) => {
    // `incPacking` refuses a second material if the company allows only one.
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
 * Stores the packing materials that the user has counted for one or several items. `before` and `after` are the
 * materials when the user has opened and closed the dialog. Only those that differ are changed, and several items all
 * get the same quantity. If cartons were counted, this also updates the volume of the item.
 */
export const savePacking = (ids: readonly number[], before: PackingColumns, after: PackingColumns): Promise<void> =>
  changeItems(ids, (stored) => {
    const hasSeveralItems = ids.length > 1;
    const packing = applyCountedMaterials(stored, before, after, hasSeveralItems);
    const hasChanged = Object.keys(getDifferences(packing, stored)).length > 0;
    return hasChanged ? addPackingChange(packing, stored) : {};
  });

/** Opens the dialog in which the user counts the packing materials of an item. */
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
    // The button that decides whether this dialog opens by itself for each new item.
    commands: [autoShowCommand('ShowPackingAddingInventory')],
  });
  if (isSaved) await savePacking([id], item, counters.packing);
}
