import '#styles/work/packing.css';
import { html } from 'lit';
import { autoShow } from '#core/condition/autoShow';
import { titleWithItem } from '#core/condition/draft';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { button } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { Code } from '#database/rows';
import { applyCounts, type PackingColumns } from '#records/items/packing/packList';
import { repackEdited } from '#records/items/packing/repack';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { changeLines, getDifferences } from '../items/changeLines';
import { lines } from '../state/lines';
import { PackCounters } from './packCounters';

const ONE_ONLY =
  'Your System is only set up for one Pack Type. Please remove existing pack types before adding a new one.';

/** How a lookup of the packing codes shows these counters. */
export function createCounterLookup(counters: PackCounters) {
  const count = (code: string) => counters.incPacking(code) || message.alert(ONE_ONLY, { title: 'One Pack type Only' });
  const packingListTemplate: RowTemplate<Code> = {
    row: ({ cdesc }) => html`<div>${translate(cdesc)}</div>`,
    rowClass: ({ ccode }) => `packRow ${counters.isCounted(ccode) ? 'packCounted' : ''}`,
    actions({ ccode, cdesc }) {
      const [name, isCounted] = [translate(cdesc), counters.isCounted(ccode)];
      const clear = () => counters.clear(ccode);
      return html`
        ${button({ text: `${translate('Clear')} ${name}`, icon: 'trash', iconOnly: true, visible: isCounted, run: clear })}
        <button type="button" data-repeats class="packCounter ${isCounted ? '' : 'quiet'}" aria-label="${name} +"
          @click=${() => count(ccode)}><output>${strings.num(counters.shownQuantity(ccode))}</output></button>`;
    },
  };
  return { template: packingListTemplate, boxes: 'large', saveButton: true } as const;
}

/** Writes what was counted since `before`, and leaves each line its other materials. Cartons give it its volume. */
export const savePacking = (ids: readonly number[], before: PackingColumns, after: PackingColumns): Promise<void> =>
  changeLines(ids, (stored) => {
    const packing = applyCounts(stored, before, after, ids.length > 1);
    return Object.keys(getDifferences(packing, stored)).length ? repackEdited(packing, stored) : {};
  });

export async function editPacking(id: number): Promise<void> {
  const line = await lines.read(id);
  if (!line) return;
  const counters = new PackCounters();
  counters.load(line, line.rccubetot);
  const isSaved = await globalLookup.pickMany({
    ...createCounterLookup(counters),
    kind: 'Packing',
    title: titleWithItem('Item Materials', line),
    sort: 'csort',
    commands: [autoShow('ShowPackingAddingInventory')],
  });
  if (isSaved) await savePacking([id], line, counters.packing);
}
