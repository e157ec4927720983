import { lengthUnit, measureStep, preferredWeightUnit, volumeUnit } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import type { EditSession, ItemField } from '../editSession';
import { editCondition, getVolumeStep, overrideVolume, updateDynamicTotal } from '../formActions';
import type { Lookup } from '../lookups';

/** Shown once its section is unfolded. */
export const collapsed = { groupClass: 'hideable detailsHide' } as const;

export const createSection = (group: string, fields: ItemField[], shared?: ItemField): ItemField[] =>
  fields.map((field) => ({ group, ...shared, ...field }));

export const descriptionField: ItemField = {
  text: 'Description',
  value: 'rcdesc',
  validate: { req: true, nin: 'New Item,New Product' },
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

/** The volume of one piece, where a total follows from it. */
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

const sides = [
  ['Length', 'rcdepth'],
  ['Width', 'rcwidth'],
  ['Height', 'rcheight'],
] as const;

/** `first` is what the form calls the first of the three. */
export const createDimensionFields = (shared: ItemField, first = 'Length'): ItemField[] =>
  sides.map(([side, value], place) => ({
    text: place ? side : first,
    id: place ? side : first,
    value,
    type: 'number',
    nameOverride: `dyn${side}`,
    convert: 'measure',
    step: measureStep(),
    ...shared,
  }));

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

export const createPackingField = (lookup: Lookup): ItemField => ({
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

const weightFields: Record<'Lbs' | 'Kgs', Record<string, ItemField>> = {
  Lbs: { Volume: { text: 'Lbs', value: 'rclbs', step: '1' }, VolumeTotal: { value: 'rclbstotal', step: '1' } },
  Kgs: { Volume: { text: 'Kgs', value: 'rckgs', step: '0.10' }, VolumeTotal: { value: 'rckgstotal', step: '0.10' } },
};

/** Labels name the user's units; who works with weights gets them in the place of the volumes. */
export function applyUserUnits(fields: ItemField[]): ItemField[] {
  const weight = preferredWeightUnit();
  const units: Record<string, string> = { volume: volumeUnit(), measure: lengthUnit() };
  return fields.map((field) => {
    const weighed = weight && weightFields[weight][field.id ?? ''];
    if (weighed) return { ...field, convert: undefined, ...weighed };
    const unit = units[field.convert ?? ''];
    return unit ? { ...field, text: `${translate(field.text ?? '')} (${unit})` } : field;
  });
}
