import { condition } from '#core/condition/condition';
import { parseQuantity } from '#records/items/packing/figures';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { getBuffer, getParameter, getSetting } from '#session/codes';
import { measures } from '#session/formats/measures';
import { varcheck } from '#values/varcheck';
import type { EditSession, Item, ItemForm } from './editSession';

export function getVolumeStep(): string {
  const unit = getSetting('UserVolume').value || getParameter('CF');
  return varcheck.match(unit, 'feet') ? '3.00' : '0.01';
}

/** There is no part of a piece: the form shows the whole ones that are stored. */
export function updateDynamicTotal(form: ItemForm): void {
  const [quantity, each, total] = ['dynQuantity', 'dynVolume', 'dynTotal'].map(form.columnByRole);
  if (quantity) form.set(quantity, parseQuantity(form.get(quantity)));
  if (!quantity || !each || !total) return;
  form.set(total, (form.number(quantity) * form.number(each)).toFixed(form.get(each).includes('.') ? 2 : 0));
}

/** Where the user works with weights, the field of that name holds one and is left alone. */
export async function setVolumeField(form: ItemForm, rccube: string): Promise<void> {
  if (form.columnByRole('dynVolume') === 'rccube') await form.change('rccube', measures.calcVolume(rccube, true));
}

/** Three dimensions give the volume, with the padding of a crate. */
export async function overrideVolume(editing: EditSession, form: ItemForm): Promise<void> {
  const sizes = ['dynLength', 'dynWidth', 'dynHeight']
    .map(form.columnByRole)
    .map((one) => (one ? form.number(one) : 0));
  if (!sizes.every((size) => size > 0)) return;
  const [length, width, height] = sizes;
  const rccube = measures.calcFromDims(editing.packing, 'Volume', length, width, height, remcost.getCratePadding());
  editing.measuredVolume = { rccube };
  await setVolumeField(form, rccube);
}

export async function editCondition(form: ItemForm, column: keyof Item): Promise<string | undefined> {
  const keep = (text: string) => form.keep(column, text);
  const text = await condition.editText(form.get(column), { packer: bb.get('lastPacker'), keep });
  if (text === undefined) keep(form.get(column));
  return text;
}

/** A customs code brings its units. */
export function changeSchedule({ value }: { value: string }, form: ItemForm): void {
  const [schedule, first, second] = ['schdb', 'uom1', 'uom2'].map(form.columnByRole);
  if (!value || !schedule || !first || !second) return;
  const { cprogramtype, ckeyaction } = getBuffer('Schedule B', value).record;
  form.set(schedule, value);
  if (cprogramtype) form.set(first, cprogramtype);
  if (ckeyaction) form.set(second, ckeyaction);
}
