import { inventorySettings, inventoryState } from '#forms/inventory/state/screen';
import { isParameterOn } from '#session/codes';
import { preferredWeightUnit } from '#session/formats/measures';
import type { ItemField } from '../editSession';
import { collapsed } from './common';

type Adjustments = Record<string, ItemField | undefined>;

const shown = { groupClass: '' } as const;
const never = { groupClass: 'detailsHide' } as const;

function byMode(): Adjustments {
  if (inventoryState.mode === 'E')
    return { Lot: collapsed, LotNumber: collapsed, Number: { text: 'Number' }, Method: shown };
  return {
    ...(inventorySettings.hasBarcodeColumn() && { Barcode: shown }),
    ...(inventorySettings.hasLots() && { Lot: shown, LotNumber: shown, Number: { text: 'Tag' } }),
  };
}

function byWeighing(): Adjustments {
  if (!isParameterOn('AutoCalcTare')) return { GrossLbs: never, Lbs: never, Kgs: never, Value: { text: 'Value' } };
  const isMetric = preferredWeightUnit() === 'Kgs';
  return { GrossLbs: shown, Lbs: isMetric ? never : shown, Kgs: isMetric ? shown : never, Value: { text: 'Tare' } };
}

/**
 * When a line is saved, its lengths are converted from the user's unit, whatever a layout of the office says of them.
 */
const inUsersUnit = { convert: 'measure', stopOutConvert: true } as const;
const isLength = ({ value }: ItemField): boolean => !!value && /^rc(depth|width|height)$/.test(value);

/** Fits fields to the mode and the settings. They are known by their ids, so that the office's layouts follow too. */
export function adjustFields(fields: ItemField[]): ItemField[] {
  const adjustments = { ...byMode(), ...byWeighing() };
  const forceSkip = inventorySettings.hasBarcodeColumn();
  return fields.map((field) => ({
    ...field,
    ...adjustments[field.id ?? ''],
    ...(isLength(field) && inUsersUnit),
    ...(field.id === 'Number' && { validate: { ...field.validate, forceSkip } }),
  }));
}
