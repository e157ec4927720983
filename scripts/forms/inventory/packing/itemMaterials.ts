import '#styles/work/packing.css';
import { html } from 'lit';
import { autoShowCommand } from '#core/condition/autoShow';
import { titleWithItem } from '#core/condition/draft';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { button } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { Code } from '#database/rows';
import { applyCountedMaterials, type PackingColumns } from '#records/items/packing/packList';
import { addPackingChange } from '#records/items/packing/repack';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { changeLines, getDifferences } from '../items/changeLines';
import { inventoryLines } from '../state/lines';
import { PackCounters } from './packCounters';

const ONE_ONLY =
  'Your System is only set up for one Pack Type. Please remove existing pack types before adding a new one.';

/**
 * Returns the options for a lookup in which the user counts packing materials. Each material has a button that shows
 * how many there are and adds one, and a button that clears it.
 */
export function createCounterLookup(counters: PackCounters) {
  const addOne = (code: string) =>
    counters.incPacking(code) || message.alert(ONE_ONLY, { title: 'One Pack type Only' });
  const packingListTemplate: RowTemplate<Code> = {
    row: ({ cdesc }) => html`<div>${translate(cdesc)}</div>`,
    rowClass: ({ ccode }) => `packRow ${counters.isCounted(ccode) ? 'packCounted' : ''}`,
    actions({ ccode, cdesc }) {
      const name = translate(cdesc);
      const isCounted = counters.isCounted(ccode);
      const clear = () => counters.clear(ccode);
      return html`
        ${button({ text: `${translate('Clear')} ${name}`, icon: 'trash', iconOnly: true, visible: isCounted, run: clear })}
        <button type="button" data-repeats class="packCounter ${isCounted ? '' : 'quiet'}" aria-label="${name} +"
          @click=${() => addOne(ccode)}><output>${strings.num(counters.shownQuantity(ccode))}</output></button>`;
    },
  };
  return { template: packingListTemplate, boxes: 'large', saveButton: true } as const;
}

/**
 * Stores the packing materials that the user has counted for one or several lines. Only the materials that differ
 * between `before` and `after` change, and all lines get the same quantity of these. If cartons were counted, the
 * volume of the line follows from them.
 */
export const savePacking = (ids: readonly number[], before: PackingColumns, after: PackingColumns): Promise<void> =>
  changeLines(ids, (stored) => {
    const packing = applyCountedMaterials(stored, before, after, ids.length > 1);
    return Object.keys(getDifferences(packing, stored)).length ? addPackingChange(packing, stored) : {};
  });

/** Opens the window in which the user counts the packing materials of an item. */
export async function editPacking(id: number): Promise<void> {
  const line = await inventoryLines.read(id);
  if (!line) return;
  const counters = new PackCounters();
  counters.load(line, line.rccubetot);
  const isSaved = await globalLookup.pickMany({
    ...createCounterLookup(counters),
    kind: 'Packing',
    title: titleWithItem('Item Materials', line),
    sort: 'csort',
    commands: [autoShowCommand('ShowPackingAddingInventory')],
  });
  if (isSaved) await savePacking([id], line, counters.packing);
}
