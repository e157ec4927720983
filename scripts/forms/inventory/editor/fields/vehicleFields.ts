import { varcheck } from '#values/varcheck';
import type { EditSession, ItemField } from '../editSession';
import { createCodeLookup, customsCodeLookup } from '../lookups';
import * as common from './common';

export const editVehicle = (editing: EditSession): ItemField[] => [
  ...common.createSection('Details', [
    common.descriptionField,
    // The number may be a registration, such as "T7". Then the limit of 9999 for item numbers doesn't apply.
    varcheck.isNum(editing.openedItem.rcno)
      ? common.itemNumberField
      : { ...common.itemNumberField, validate: { rcno: true } },
    { text: 'Make', value: 'rcmake' },
    { text: 'Model', value: 'rcmodel' },
    { text: 'Color', value: 'rccolour' },
    { text: 'Year', value: 'rcyear' },
    { text: 'Value', value: 'rcinstotal', type: 'number', step: '100' },
    common.createUnitVolumeField(),
    common.quantityField,
    { ...common.createTotalVolumeField(), hidden: true },
    { text: 'Lbs', value: 'rclbs' },
    { text: 'Vin', value: 'rcvin' },
    ...common.createDimensionFields(common.updateVolumeOnChange(editing)),
    { text: 'EIC', value: 'rcroomdest', lookup: createCodeLookup('EIC') },
    { text: 'Title State', value: 'rctitlestate' },
    { text: 'Title No', value: 'rctitleno' },
    { text: 'Properties', value: 'rcproperties' },
    { text: 'LIC', value: 'rclic', lookup: createCodeLookup('LIC') },
    { text: 'Serial No', value: 'rcserial' },
    common.originConditionField,
    common.destinationConditionField,
    { text: 'Details', value: 'rcpackdesc' },
    // The chosen customs code also sets both units. `applyCustomsCode` finds these fields by their `nameOverride`.
    { text: 'Schedule B', value: 'rcschb', nameOverride: 'schdb', lookup: customsCodeLookup },
    { text: 'UOM1', value: 'rcuom1', nameOverride: 'uom1' },
    { text: 'UOM1 value', value: 'rcuom1val' },
    { text: 'UOM2', value: 'rcuom2', nameOverride: 'uom2' },
    { text: 'UOM2 value', value: 'rcuom2val' },
  ]),
  common.photosField,
];
