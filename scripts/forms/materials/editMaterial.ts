import { type DynamicModalField, dynamicModal, type Form } from '#core/toolkit/editor/dynamicModal';
import { message } from '#core/view/dialogs/message';
import type { Remcost } from '#database/rows';
import { completeDates } from '#records/items/itemDates';
import {
  balanceQuantities,
  formatQuantities,
  mapQuantities,
  type QuantityColumn,
  quantitiesOf,
  quantityColumns,
  recalculatePrice,
} from '#records/items/materials/quantities';
import { remcost } from '#records/items/remcost';
import { getBuffer } from '#session/codes';
import { loadMaterials, materialLines, readLine } from './materialsList';
import { canEditQuantity, isReadOnly } from './materialViews';

type Material = Remcost & { rcwrap: string };

const labels = { rcest: 'Estimated', rcextra: 'Extra', rcout: 'Taken Out', rcact: 'Used', rcunits: 'Returned' };

function quantityFields(item: Material): DynamicModalField<Material>[] {
  let before = mapQuantities((column) => Number(item[column]));

  function follow(form: Form<Material>, changed: QuantityColumn): void {
    const entered = mapQuantities(form.number);
    const isCut = item.rcwrap === 'N' && !Object.values(entered).every(Number.isInteger);
    if (isCut) void message.alert('Percentages Not Allowed for Non-Wrapping Materials');
    before = balanceQuantities(
      isCut ? mapQuantities((column) => Math.trunc(entered[column])) : entered,
      changed,
      before,
    );
    const texts = formatQuantities(before);
    for (const column of quantityColumns) form.set(column, texts[column]);
  }

  return quantityColumns.map((value) => ({
    text: labels[value],
    value,
    ...(canEditQuantity(value)
      ? { type: 'number', allowNegative: value === 'rcextra', onChange: (form) => follow(form, value) }
      : { disabled: true, step: '1' }),
  }));
}

async function saveMaterials(tableID: number, row: Partial<Material>, changed: readonly string[]): Promise<unknown> {
  const [stored] = await remcost.getByTid(tableID);
  if (!stored || !changed.length) return undefined;
  // What a colleague has counted meanwhile stays, but for what was changed here.
  const quantities = mapQuantities((column) => (changed.includes(column) ? row[column] || '0' : stored[column]));
  return remcost.save({
    tableID,
    ...quantities,
    ...recalculatePrice(stored, quantities),
    ...(changed.includes('rcdate') && { rcdate: row.rcdate, rcdateiso: row.rcdateiso, ...completeDates(row) }),
  });
}

export async function editMaterial(): Promise<unknown> {
  if (isReadOnly()) return message.alert('You do not have permissions to edit Materials Required');
  if (!materialLines.selected) return message.alert('Please select a material first', { title: 'Please Select' });
  const line = await readLine(materialLines.selected.tableID);
  if (!line) return undefined;
  if (line.rcautocreate === 'Y') return message.alert('You cannot edit Materials added via Inventory');
  const item = {
    ...line,
    ...mapQuantities((column) => line[column] || '0'),
    rcout: String(Math.max(0, quantitiesOf(line).rcout)),
    rcwrap: getBuffer('Packing', line.inid).record.cwrap,
  };
  const answer = await dynamicModal.open<Material>({
    title: 'Edit Item',
    table: 'Remcost',
    item,
    buttons: { del: line.rcdesc },
    values: [
      { text: 'Wrap', value: 'rcwrap', group: 'Details', disabled: true, groupClass: 'hideable detailsHide' },
      { text: 'Material', value: 'rcdesc', disabled: true },
      { text: 'Date', value: 'rcdate', type: 'date' },
      ...quantityFields(item),
    ],
    saveOverride: (row, _item, changed) => saveMaterials(line.tableID, row, changed),
  });
  return answer && loadMaterials();
}
