import type { EditSession, ItemField } from '../editSession';
import { getVolumeStep } from '../formActions';
import { createCodeLookup } from '../lookups';
import * as common from './common';

const pieces: ItemField = { text: 'Pieces', value: 'rcpieces', type: 'number' };
const comment: ItemField = { text: 'Comment', value: 'rcitemcomment' };
const readOnly = { disabled: true, type: 'text' } as const;

/** A product that is new has no photos yet. */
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
      pieces,
      ...common.createDimensionFields({ ...common.updateVolumeOnChange(editing), forceConvert: 'mm' }, 'Depth'),
      common.createVolumeField(),
      { text: 'Weight (Kgs)', value: 'rcitemweight', type: 'number', step: getVolumeStep() },
      comment,
    ]),
    ...(isNew ? [] : [common.photosField]),
  ]);

/** What an item has from its product is only shown. */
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
      pieces,
      ...common.createDimensionFields({ ...readOnly, forceConvert: 'mm' }, 'Depth'),
      { ...common.createVolumeField(), ...readOnly },
      { text: 'Weight', value: 'rcitemweight', convert: 'weight', ...readOnly },
      comment,
    ]),
    common.photosField,
  ]);
