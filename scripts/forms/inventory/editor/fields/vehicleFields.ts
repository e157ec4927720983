import { varcheck } from '#values/varcheck';
import type { Editing, ItemField } from '../editing';
import { byCode, schedules } from '../lookups';
import * as common from './common';

export const editVehicle = (editing: Editing): ItemField[] => [
  ...common.section('Details', [
    common.description,
    // A vehicle brings its own number, which may be a registration.
    varcheck.isNum(editing.line.rcno) ? common.itemNumber : { ...common.itemNumber, validate: { rcno: true } },
    { text: 'Make', value: 'rcmake' },
    { text: 'Model', value: 'rcmodel' },
    { text: 'Color', value: 'rccolour' },
    { text: 'Year', value: 'rcyear' },
    { text: 'Value', value: 'rcinstotal', type: 'number', step: '100' },
    common.pieceVolume(),
    common.quantity,
    { ...common.total(), hidden: true },
    { text: 'Lbs', value: 'rclbs' },
    { text: 'Vin', value: 'rcvin' },
    ...common.dimensions(common.givingVolume(editing)),
    { text: 'EIC', value: 'rcroomdest', lookup: byCode('EIC') },
    { text: 'Title State', value: 'rctitlestate' },
    { text: 'Title No', value: 'rctitleno' },
    { text: 'Properties', value: 'rcproperties' },
    { text: 'LIC', value: 'rclic', lookup: byCode('LIC') },
    { text: 'Serial No', value: 'rcserial' },
    common.conditionOrig,
    common.conditionDest,
    { text: 'Details', value: 'rcpackdesc' },
    { text: 'Schedule B', value: 'rcschb', nameOverride: 'schdb', lookup: schedules },
    { text: 'UOM1', value: 'rcuom1', nameOverride: 'uom1' },
    { text: 'UOM1 value', value: 'rcuom1val' },
    { text: 'UOM2', value: 'rcuom2', nameOverride: 'uom2' },
    { text: 'UOM2 value', value: 'rcuom2val' },
  ]),
  common.photos,
];
