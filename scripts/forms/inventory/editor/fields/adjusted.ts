import { isParameterOn } from '#session/codes';
import { shownWeight } from '#session/formats/measures';
import { screen, uses } from '../../state/screen';
import type { ItemField } from '../editing';
import { folded } from './common';

type Adjustments = Record<string, ItemField | undefined>;

const shown = { groupClass: '' } as const;
const never = { groupClass: 'detailsHide' } as const;

function byMode(): Adjustments {
  if (screen.mode === 'E') return { Lot: folded, LotNumber: folded, Number: { text: 'Number' }, Method: shown };
  return {
    ...(uses.barcodeColumn() && { Barcode: shown }),
    ...(uses.lots() && { Lot: shown, LotNumber: shown, Number: { text: 'Tag' } }),
  };
}

function byWeighing(): Adjustments {
  if (!isParameterOn('AutoCalcTare')) return { GrossLbs: never, Lbs: never, Kgs: never, Value: { text: 'Value' } };
  const isMetric = shownWeight() === 'Kgs';
  return { GrossLbs: shown, Lbs: isMetric ? never : shown, Kgs: isMetric ? shown : never, Value: { text: 'Tare' } };
}

/** When a line is saved, its lengths are converted from the user's unit, whatever a layout of the office says of them. */
const inUsersUnit = { convert: 'measure', stopOutConvert: true } as const;
const isLength = ({ value }: ItemField): boolean => !!value && /^rc(depth|width|height)$/.test(value);

/** Fits fields to the mode and the settings. They are known by their ids, so that the office's layouts follow too. */
export function adjusted(fields: ItemField[]): ItemField[] {
  const adjustments = { ...byMode(), ...byWeighing() };
  const forceSkip = uses.barcodeColumn();
  return fields.map((field) => ({
    ...field,
    ...adjustments[field.id ?? ''],
    ...(isLength(field) && inUsersUnit),
    ...(field.id === 'Number' && { validate: { ...field.validate, forceSkip } }),
  }));
}
