import type { Editing, ItemField } from '../editing';
import { getVolumeStep } from '../formActions';
import { byCode } from '../lookups';
import * as common from './common';

const pieces: ItemField = { text: 'Pieces', value: 'rcpieces', type: 'number' };
const comment: ItemField = { text: 'Comment', value: 'rcitemcomment' };
const readOnly = { disabled: true, type: 'text' } as const;

/** A product that is new has no photos yet. */
export const editProduct = (editing: Editing, isNew: boolean): ItemField[] =>
  common.inUsersUnits([
    ...common.section('Details', [
      common.description,
      { text: 'Client Ref', value: 'rcclientref', barcode: true },
      { text: 'Model', value: 'rcitemmodel' },
      { text: 'Serial', value: 'rcserial', barcode: true },
      { text: 'Finish', value: 'rcitemfinish', lookup: byCode('Material', { action: true }) },
      { text: 'Color', value: 'rcitemcolour', lookup: byCode('Colour', { action: true }) },
      { text: 'Group', value: 'rcitemgroup', lookup: byCode('Object Group', { action: true }) },
      { text: 'Sub-Group', value: 'rcitemsubgroup' },
      pieces,
      ...common.dimensions({ ...common.givingVolume(editing), forceConvert: 'mm' }, 'Depth'),
      common.volume(),
      { text: 'Weight (Kgs)', value: 'rcitemweight', type: 'number', step: getVolumeStep() },
      comment,
    ]),
    ...(isNew ? [] : [common.photos]),
  ]);

/** What an item has from its product is only shown. */
export const editItem = (): ItemField[] =>
  common.inUsersUnits([
    ...common.section('Details', [
      { text: 'Barcode', value: 'rcbarcode', validate: { req: true, stopDuplicates: true } },
      { ...common.description, ...readOnly },
      { text: 'Client Ref', value: 'rcclientref' },
      { text: 'Condition', value: 'rccondition', disabled: true, type: 'area', height: '4em' },
      { text: 'Model', value: 'rcitemmodel', ...readOnly },
      { text: 'Serial', value: 'rcserial' },
      { text: 'Finish', value: 'rcitemfinish', ...readOnly },
      { text: 'Color', value: 'rcitemcolour', ...readOnly },
      { text: 'Group', value: 'rcitemgroup', ...readOnly },
      { text: 'Sub-Group', value: 'rcitemsubgroup', ...readOnly },
      pieces,
      ...common.dimensions({ ...readOnly, forceConvert: 'mm' }, 'Depth'),
      { ...common.volume(), ...readOnly },
      { text: 'Weight', value: 'rcitemweight', convert: 'weight', ...readOnly },
      comment,
    ]),
    common.photos,
  ]);
