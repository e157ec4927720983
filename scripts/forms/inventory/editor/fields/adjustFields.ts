import { inventorySettings, inventoryState } from '#forms/inventory/state/screen';
import { isParameterOn } from '#session/codes';
import { preferredWeightUnit } from '#session/formats/measures';
import type { ItemField } from '../editSession';
import { collapsed } from './common';

/** By the IDs of the fields. */
type Adjustments = Record<string, ItemField | undefined>;

const visible = { groupClass: '' } as const;
const hidden = { groupClass: 'detailsHide' } as const;

/** Estimated items ("E") have no labels yet. */
function getLabelAdjustments(): Adjustments {
  if (inventoryState.mode === 'E')
    return { Lot: collapsed, LotNumber: collapsed, Number: { text: 'Number' }, Method: visible };
  return {
    ...(inventorySettings.hasBarcodeColumn() && { Barcode: visible }),
    ...(inventorySettings.hasLots() && { Lot: visible, LotNumber: visible, Number: { text: 'Tag' } }),
  };
}

/** With `AutoCalcTare`, the company weighs its items. */
function getWeightAdjustments(): Adjustments {
  if (!isParameterOn('AutoCalcTare')) return { GrossLbs: hidden, Lbs: hidden, Kgs: hidden, Value: { text: 'Value' } };
  const isMetric = preferredWeightUnit() === 'Kgs';
  return {
    GrossLbs: visible,
    Lbs: isMetric ? hidden : visible,
    Kgs: isMetric ? visible : hidden,
    Value: { text: 'Tare' },
  };
}

const convertedOnSave = { convert: 'measure', stopOutConvert: true } as const;
const isDimension = ({ value: column }: ItemField): boolean => !!column && /^rc(depth|width|height)$/.test(column);

/** The fields are found by their IDs, because they may come from a layout of the office. */
export function adjustFields(fields: ItemField[]): ItemField[] {
  const adjustments = { ...getLabelAdjustments(), ...getWeightAdjustments() };
  // If items have barcodes of their own, their numbers aren't checked.
  const skipsNumberValidation = inventorySettings.hasBarcodeColumn();
  return fields.map((field) => ({
    ...field,
    ...adjustments[field.id ?? ''],
    ...(isDimension(field) && convertedOnSave),
    ...(field.id === 'Number' && { validate: { ...field.validate, forceSkip: skipsNumberValidation } }),
  }));
}
