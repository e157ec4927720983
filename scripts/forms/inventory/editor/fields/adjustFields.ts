import { inventorySettings, inventoryState } from '#forms/inventory/state/screen';
import { isParameterOn } from '#session/codes';
import { preferredWeightUnit } from '#session/formats/measures';
import type { ItemField } from '../editSession';
import { collapsed } from './common';

/** What changes in a field of the form, by the ID of the field. */
type Adjustments = Record<string, ItemField | undefined>;

const visible = { groupClass: '' } as const;
const hidden = { groupClass: 'detailsHide' } as const;

/** Actual items are labelled, so the fields for their labels are visible. In an estimate, they have to be unfolded. */
function getLabelAdjustments(): Adjustments {
  if (inventoryState.mode === 'E')
    return { Lot: collapsed, LotNumber: collapsed, Number: { text: 'Number' }, Method: visible };
  return {
    ...(inventorySettings.hasBarcodeColumn() && { Barcode: visible }),
    ...(inventorySettings.hasLots() && { Lot: visible, LotNumber: visible, Number: { text: 'Tag' } }),
  };
}

/** Only offices that weigh the items have fields for the total weight, in the unit that the user prefers. */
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

/** Dimensions stay in the user's unit until the item is saved, because they are converted there. */
const convertedOnSave = { convert: 'measure', stopOutConvert: true } as const;
const isDimension = ({ value }: ItemField): boolean => !!value && /^rc(depth|width|height)$/.test(value);

/**
 * Adjusts the fields of an item's form to the settings, and to whether the item is estimated or actual. Finds the
 * fields by their IDs, so that this also works if the office has its own layout of the form.
 */
export function adjustFields(fields: ItemField[]): ItemField[] {
  const adjustments = { ...getLabelAdjustments(), ...getWeightAdjustments() };
  const skipsNumberValidation = inventorySettings.hasBarcodeColumn();
  return fields.map((field) => ({
    ...field,
    ...adjustments[field.id ?? ''],
    ...(isDimension(field) && convertedOnSave),
    ...(field.id === 'Number' && { validate: { ...field.validate, forceSkip: skipsNumberValidation } }),
  }));
}
