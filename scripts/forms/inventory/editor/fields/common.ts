import { lengthStep, lengthUnit, preferredWeightUnit, volumeUnit } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import type { EditSession, ItemField } from '../editSession';
import { editCondition, getVolumeStep, overrideVolume, updateDynamicTotal } from '../formActions';
import type { ItemLookup } from '../lookups';

/*
 * The fields are found by two names. Both are also in the office's own layouts, so they have to stay:
 * - `id` before the form opens, to adjust the field to the settings (`adjustFields`, `applyUserUnits`),
 * - `nameOverride` while the form is open, to read or set its value (`form.columnByRole`).
 */

export const collapsed = { groupClass: 'hideable detailsHide' } as const;

export const createSection = (heading: string, fields: ItemField[], shared?: ItemField): ItemField[] =>
  fields.map((field) => ({ group: heading, ...shared, ...field }));

export const descriptionField: ItemField = {
  text: 'Description',
  value: 'rcdesc',
  validate: { req: true, nin: 'New Item,New Product' }, // new items have these names until the user enters another
};

export const itemNumberField: ItemField = {
  text: 'Number',
  value: 'rcno',
  type: 'number',
  id: 'Number',
  validate: { rcno: true, lte: '9999' },
};

export const quantityField: ItemField = {
  text: 'Quantity',
  value: 'rcest',
  type: 'number',
  step: '1',
  nameOverride: 'dynQuantity',
  onChange: updateDynamicTotal,
};

export const createVolumeField = (): ItemField => ({
  text: 'Volume',
  value: 'rccube',
  type: 'number',
  id: 'Volume',
  nameOverride: 'dynVolume',
  convert: 'volume',
  step: getVolumeStep(),
});

/** For forms that also have the total volume, which follows this field. */
export const createUnitVolumeField = (): ItemField => ({
  ...createVolumeField(),
  validate: { gt: 0 },
  onChange: updateDynamicTotal,
});

export const createTotalVolumeField = (): ItemField => ({
  text: 'Total',
  value: 'rccubetot',
  disabled: true,
  id: 'VolumeTotal',
  nameOverride: 'dynTotal',
  convert: 'volume',
  step: getVolumeStep(),
});

const dimensions = [
  ['Length', 'rcdepth'],
  ['Width', 'rcwidth'],
  ['Height', 'rcheight'],
] as const;

export const createDimensionFields = (shared: ItemField, lengthLabel = 'Length'): ItemField[] =>
  dimensions.map(([dimension, column]) => {
    const label = dimension === 'Length' ? lengthLabel : dimension;
    return {
      text: label,
      id: label,
      value: column,
      type: 'number',
      nameOverride: `dyn${dimension}`, // such as "dynLength"
      convert: 'measure',
      step: lengthStep(),
      ...shared,
    };
  });

export const updateVolumeOnChange = (editing: EditSession): ItemField => ({
  onChange: (form) => overrideVolume(editing, form),
});

const conditionArea = { type: 'area', height: '4em', icon: 'condition', click: editCondition } as const;
export const originConditionField: ItemField = { text: 'Condition Orig', value: 'rccondition', ...conditionArea };
export const destinationConditionField: ItemField = {
  text: 'Condition Dest',
  value: 'rccurrentcondition',
  ...conditionArea,
};

export const createPackingField = (lookup: ItemLookup): ItemField => ({
  text: 'Packing',
  value: 'rcpacktype',
  type: 'area',
  disabled: true,
  lookup,
});

export const packMethodField: ItemField = {
  text: 'Pack Method',
  value: 'rcpackshortcut',
  lookup: { filter: 'Pack Method', column: 'ccode', multiple: true },
};

export const photosField: ItemField = { text: 'Photos', type: 'photos', group: 'Photos' };

/** If the user prefers weights, these options replace those of the fields for volumes, by their IDs. */
const weightFields: Record<'Lbs' | 'Kgs', Record<string, ItemField>> = {
  Lbs: { Volume: { text: 'Lbs', value: 'rclbs', step: '1' }, VolumeTotal: { value: 'rclbstotal', step: '1' } },
  Kgs: { Volume: { text: 'Kgs', value: 'rckgs', step: '0.10' }, VolumeTotal: { value: 'rckgstotal', step: '0.10' } },
};

export function applyUserUnits(fields: ItemField[]): ItemField[] {
  const weightUnit = preferredWeightUnit();
  const unitsByConversion: Record<string, string> = { volume: volumeUnit(), measure: lengthUnit() };
  return fields.map((field) => {
    const weightField = weightUnit && weightFields[weightUnit][field.id ?? ''];
    if (weightField) return { ...field, convert: undefined, ...weightField };
    const unit = unitsByConversion[field.convert ?? ''];
    return unit ? { ...field, text: `${translate(field.text ?? '')} (${unit})` } : field;
  });
}
