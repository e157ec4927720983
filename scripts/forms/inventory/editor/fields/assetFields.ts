import type { EditSession, ItemField } from '../editSession';
import { getVolumeStep } from '../formActions';
import { createCodeLookup } from '../lookups';
import * as common from './common';

const piecesField: ItemField = { text: 'Pieces', value: 'rcpieces', type: 'number' };
const commentField: ItemField = { text: 'Comment', value: 'rcitemcomment' };
const readOnly = { disabled: true, type: 'text' } as const;

export const editProduct = (editing: EditSession, isNew: boolean): ItemField[] =>
  common.applyUserUnits([
    ...common.createSection('Details', [
      common.descriptionField,
      { text: 'Client Ref', value: 'rcclientref', barcode: true },
      { text: 'Model', value: 'rcitemmodel' },
      { text: 'Serial', value: 'rcserial', barcode: true },
      { text: 'Finish', value: 'rcitemfinish', lookup: createCodeLookup('Material', { action: true }) },
      { text: 'Color', value: 'rcitemcolour', lookup: createCodeLookup('Colour', { action: true }) },
      { text: 'Group', value: 'rcitemgroup', lookup: createCodeLookup('Object Group', { action: true }) },
      { text: 'Sub-Group', value: 'rcitemsubgroup' },
      piecesField,
      ...common.createDimensionFields({ ...common.updateVolumeOnChange(editing), forceConvert: 'mm' }, 'Depth'),
      common.createVolumeField(),
      { text: 'Weight (Kgs)', value: 'rcitemweight', type: 'number', step: getVolumeStep() },
      commentField,
    ]),
    ...(isNew ? [] : [common.photosField]),
  ]);

/** Values that come from the item's product are read-only. */
export const editItem = (): ItemField[] =>
  common.applyUserUnits([
    ...common.createSection('Details', [
      { text: 'Barcode', value: 'rcbarcode', validate: { req: true, stopDuplicates: true } },
      { ...common.descriptionField, ...readOnly },
      { text: 'Client Ref', value: 'rcclientref' },
      { text: 'Condition', value: 'rccondition', disabled: true, type: 'area', height: '4em' },
      { text: 'Model', value: 'rcitemmodel', ...readOnly },
      { text: 'Serial', value: 'rcserial' },
      { text: 'Finish', value: 'rcitemfinish', ...readOnly },
      { text: 'Color', value: 'rcitemcolour', ...readOnly },
      { text: 'Group', value: 'rcitemgroup', ...readOnly },
      { text: 'Sub-Group', value: 'rcitemsubgroup', ...readOnly },
      piecesField,
      ...common.createDimensionFields({ ...readOnly, forceConvert: 'mm' }, 'Depth'),
      { ...common.createVolumeField(), ...readOnly },
      { text: 'Weight', value: 'rcitemweight', convert: 'weight', ...readOnly },
      commentField,
    ]),
    common.photosField,
  ]);
