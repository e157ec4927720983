import { inventorySettings, inventoryState } from '#forms/inventory/state/screen';
import { isParameterOn } from '#session/codes';
import { preferredWeightUnit } from '#session/formats/measures';
import type { ItemField } from '../editSession';
import { collapsed } from './common';

/** The properties that replace those of the form's fields, by the IDs of the fields. */
type Adjustments = Record<string, ItemField | undefined>;

const visible = { groupClass: '' } as const;
const hidden = { groupClass: 'detailsHide' } as const;

/**
 * Shows the fields for the labels of actual items. Estimated items have no labels yet, so their fields are collapsed.
 */
function getLabelAdjustments(): Adjustments {
  if (inventoryState.mode === 'E')
    return { Lot: collapsed, LotNumber: collapsed, Number: { text: 'Number' }, Method: visible };
  return {
    ...(inventorySettings.hasBarcodeColumn() && { Barcode: visible }),
    ...(inventorySettings.hasLots() && { Lot: visible, LotNumber: visible, Number: { text: 'Tag' } }),
  };
}

/** Shows the fields for the total weight, in the user's unit, if the company weighs its items. Otherwise hides them. */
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

/** The options of fields for dimensions. The user's unit is converted only when the item is saved. */
const convertedOnSave = { convert: 'measure', stopOutConvert: true } as const;
const isDimension = ({ value: column }: ItemField): boolean => !!column && /^rc(depth|width|height)$/.test(column);

/**
 * Shows, hides and renames the fields in the form of an inventory item, depending on the settings and on whether the
 * item is estimated or actual. Finds the fields by their IDs, so that this also works with a form layout of the office.
 */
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
