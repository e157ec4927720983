import { condition } from '#core/condition/condition';
import { parseQuantity } from '#records/items/packing/quantityChanges';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { getBuffer, getParameter, getSetting } from '#session/codes';
import { measures } from '#session/formats/measures';
import { varcheck } from '#values/varcheck';
import type { EditSession, ItemForm, ItemFormValues } from './editSession';

export function getVolumeStep(): string {
  const unit = getSetting('UserVolume').value || getParameter('CF');
  return varcheck.match(unit, 'feet') ? '3.00' : '0.01';
}

export function updateDynamicTotal(form: ItemForm): void {
  const [quantityColumn, volumeColumn, totalColumn] = ['dynQuantity', 'dynVolume', 'dynTotal'].map(form.columnByRole);
  if (quantityColumn) form.set(quantityColumn, parseQuantity(form.get(quantityColumn)));
  if (!quantityColumn || !volumeColumn || !totalColumn) return;
  const total = form.number(quantityColumn) * form.number(volumeColumn);
  form.set(totalColumn, total.toFixed(form.get(volumeColumn).includes('.') ? 2 : 0));
}

/** Does nothing if the form shows the weight instead of the volume. */
export async function setVolumeField(form: ItemForm, storedVolume: string): Promise<void> {
  const hasVolumeField = form.columnByRole('dynVolume') === 'rccube';
  const volumeInUserUnit = measures.calcVolume(storedVolume, true);
  if (hasVolumeField) await form.change('rccube', volumeInUserUnit);
}

/** Does nothing until all three dimensions are entered. */
export async function overrideVolume(editing: EditSession, form: ItemForm): Promise<void> {
  const dimensions = ['dynLength', 'dynWidth', 'dynHeight']
    .map(form.columnByRole)
    .map((column) => (column ? form.number(column) : 0));
  if (!dimensions.every((dimension) => dimension > 0)) return;
  const [length, width, height] = dimensions;
  const volume = measures.calcFromDims(editing.packing, 'Volume', length, width, height, remcost.getCratePadding());
  editing.volumeFromDimensions = { rccube: volume };
  await setVolumeField(form, volume);
}

export async function editCondition(form: ItemForm, column: keyof ItemFormValues): Promise<string | undefined> {
  const storeDraft = (text: string) => form.storeDraft(column, text);
  const text = await condition.editText(form.get(column), { packer: bb.get('lastPacker'), storeDraft });
  const isCancelled = text === undefined;
  if (isCancelled) storeDraft(form.get(column));
  return text;
}

export function applyCustomsCode({ value: customsCode }: { value: string }, form: ItemForm): void {
  const [codeColumn, firstUnitColumn, secondUnitColumn] = ['schdb', 'uom1', 'uom2'].map(form.columnByRole);
  if (!customsCode || !codeColumn || !firstUnitColumn || !secondUnitColumn) return;
  const { cprogramtype: firstUnit, ckeyaction: secondUnit } = getBuffer('Schedule B', customsCode).record;
  form.set(codeColumn, customsCode);
  if (firstUnit) form.set(firstUnitColumn, firstUnit);
  if (secondUnit) form.set(secondUnitColumn, secondUnit);
}
