import { type DynamicModalField, dynamicModal, type Form } from '#core/toolkit/editor/dynamicModal';
import { message } from '#core/view/dialogs/message';
import type { JobLine } from '#database/rows';
import { completeDates } from '#records/items/itemDates';
import {
  balanceQuantities,
  displayedQuantitiesOf,
  formatQuantities,
  mapQuantities,
  type QuantityColumn,
  quantityColumns,
  recalculatePrice,
} from '#records/items/materials/quantities';
import { remcost } from '#records/items/remcost';
import { getBuffer } from '#session/codes';
import { loadMaterials, materialLines, readMaterialLine } from './materialsList';
import { canEditQuantity, isReadOnly } from './materialViews';

/** `rcwrap` is "N" for materials such as cartons, of which only whole pieces can be used. */
type Material = JobLine & { rcwrap: string };

const labels = { rcest: 'Estimated', rcextra: 'Extra', rcout: 'Taken Out', rcact: 'Used', rcunits: 'Returned' };

function createQuantityFields(item: Material): DynamicModalField<Material>[] {
  let quantitiesBefore = mapQuantities((column) => Number(item[column]));

  function adjustQuantities(form: Form<Material>, changedColumn: QuantityColumn): void {
    const entered = mapQuantities(form.number);
    const hasForbiddenFraction = item.rcwrap === 'N' && !Object.values(entered).every(Number.isInteger);
    if (hasForbiddenFraction) void message.alert('Percentages Not Allowed for Non-Wrapping Materials');
    const newQuantities = hasForbiddenFraction ? mapQuantities((column) => Math.trunc(entered[column])) : entered;
    quantitiesBefore = balanceQuantities(newQuantities, changedColumn, quantitiesBefore);
    const texts = formatQuantities(quantitiesBefore);
    for (const column of quantityColumns) form.set(column, texts[column]);
  }

  return quantityColumns.map((column) => {
    const isExtraQuantity = column === 'rcextra';
    return {
      text: labels[column],
      value: column,
      step: '1',
      ...(canEditQuantity(column)
        ? { type: 'number', allowNegative: isExtraQuantity, onChange: (form) => adjustQuantities(form, column) }
        : { disabled: true }),
    };
  });
}

/**
 * Overwrites only the quantities that the user has changed, because a colleague may have changed others while the form
 * was open.
 */
async function saveMaterials(
  tableID: number,
  row: Partial<Material>,
  changedColumns: readonly string[],
): Promise<unknown> {
  const [stored] = await remcost.getByTid(tableID);
  if (!stored || !changedColumns.length) return undefined;
  const quantities = mapQuantities((column) => (changedColumns.includes(column) ? row[column] || '0' : stored[column]));
  const hasNewDate = changedColumns.includes('rcdate');
  const newDates = hasNewDate ? { rcdate: row.rcdate, rcdateiso: row.rcdateiso, ...completeDates(row) } : {};
  return remcost.save({ tableID, ...quantities, ...recalculatePrice(stored, quantities), ...newDates });
}

export async function editMaterial(): Promise<unknown> {
  if (isReadOnly()) return message.alert('You do not have permissions to edit Materials Required');
  if (!materialLines.selected) return message.alert('Please select a material first', { title: 'Please Select' });
  const line = await readMaterialLine(materialLines.selected.tableID);
  if (!line) return undefined;
  const isCalculated = line.rcautocreate === 'Y';
  if (isCalculated) return message.alert('You cannot edit Materials added via Inventory');
  const { rcout: takenOut } = displayedQuantitiesOf(line);
  const { cwrap: wrapFlag } = getBuffer('Packing', line.inid).record;
  const item = {
    ...line,
    ...mapQuantities((column) => line[column] || '0'),
    rcout: String(Math.max(0, takenOut)),
    rcwrap: wrapFlag,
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
      ...createQuantityFields(item),
    ],
    saveOverride: (row, _item, changedColumns) => saveMaterials(line.tableID, row, changedColumns),
  });
  return answer && loadMaterials();
}
