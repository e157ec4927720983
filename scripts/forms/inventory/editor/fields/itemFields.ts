import { officeLayout } from '#core/toolkit/editor/officeLayout';
import { measureStep } from '#session/formats/measures';
import type { Editing, Item, ItemField } from '../editing';
import { editCondition, getVolumeStep, overrideVolume, updateDynamicTotal } from '../formActions';
import { addresses, byCode, crates, destinations, materials, packers, rooms, schedules, weights } from '../lookups';
import * as common from './common';

const { section, folded } = common;

const room: ItemField = { text: 'Room', value: 'rcroom', lookup: rooms };
const method: ItemField = { text: 'Method', value: 'rcto', id: 'Method', lookup: destinations };
const origin: ItemField = { text: 'Origin', value: 'rcorigin', getText: true, lookup: addresses };
const destination: ItemField = { text: 'Destination', value: 'rcdestination', getText: true, lookup: addresses };
const packer: ItemField = { text: 'Packer', value: 'rcpacker', lookup: packers };

const byTens = (text: string, value: keyof Item, id: string): ItemField => ({
  text,
  value,
  id,
  type: 'number',
  step: '10',
});

const labels: ItemField[] = [
  { text: 'Barcode', value: 'rcbarcode', id: 'Barcode', validate: { stopDuplicates: true } },
  { text: 'Lot Color', value: 'rclot', id: 'Lot', disabled: true, lookup: byCode('Colour', { action: true }) },
  { text: 'Lot Number', value: 'rctag', id: 'LotNumber' },
  { text: 'Serial No', value: 'rcserial' },
];

const contents: ItemField = {
  text: 'Details / Contents',
  value: 'rcpackdesc',
  type: 'area',
  height: '4em',
  lookup: byCode('Contents', { title: 'Details', multiple: true }),
};

const specialHandling: ItemField[] = [
  {
    text: 'Special',
    value: 'rcspecial',
    lookup: byCode('Special Items', { title: 'Special', short: 'ccode', line: 'cdesc', action: true, multiple: true }),
  },
  byTens('Gross Lbs', 'rcgrosslbs', 'GrossLbs'),
  byTens('Lbs', 'rclbstotal', 'Lbs'),
  byTens('Kgs', 'rckgstotal', 'Kgs'),
  byTens('Value', 'rcinstotal', 'Value'),
  { text: 'Weight', value: 'rcweight', lookup: weights },
];

const ownFields = (editing: Editing): ItemField[] => [
  ...section('Details', [common.description, common.itemNumber]),
  ...section('Details', labels, folded),
  ...section('Details', [
    common.quantity,
    common.pieceVolume(),
    common.total(),
    ...common.dimensions({ ...folded, ...common.givingVolume(editing) }),
    { text: 'Crate Padding', value: 'xpad', groupClass: 'detailsHide' },
    common.conditionOrig,
    common.conditionDest,
  ]),
  ...section('Location', [room, method, { ...origin, ...folded }, { ...destination, ...folded }]),
  ...section('Packing', [common.packing(materials(editing)), common.packMethod, packer, contents]),
  ...section('Special Handling', specialHandling, { groupClass: 'hideable' }),
  common.photos,
];

const named = <T>(names: string, value: T) => Object.fromEntries(names.split(' ').map((name) => [name, value]));

/** The office's own layout, where it has one, names our lists and actions by these words. */
export const edit = (editing: Editing): ItemField[] =>
  officeLayout<Item>('InventoryEditTemplate', common.inUsersUnits(ownFields(editing)), {
    table: 'Remcost',
    actions: { updateDynamicTotal, editCondition, overrideVolume: (form) => overrideVolume(editing, form) },
    steps: { getVolumeStep: getVolumeStep(), dimensionStep: measureStep() },
    lookups: {
      ...named('roomList roomListMulti roomListTemplate EditRooms EditRoomsMulti', rooms),
      ...named('destList destListMulti destListTemplate EditMethod EditMethodMulti', destinations),
      ...named('invAddressFromList invAddressToList addressListLookupTemplate', addresses),
      ...named('packingListTemplate Packing PrePacking', materials(editing)),
      ...named('cratePackList PackingCrate PrePackingCrate', crates(editing)),
      packerList: packers,
      weightList: weights,
      ChangeSchedule: { func: schedules.func },
    },
  });

export function editMulti(editing: Editing): ItemField[] {
  const picked: ItemField = { onChange: (_, column) => editing.picked.add(column) };
  return [
    ...section('Details', [method, room], picked),
    ...section('Location', [origin, destination], picked),
    ...section('Details', [
      { text: 'Location', value: 'rclocation', lookup: { filter: 'Details', column: 'ccode' }, ...picked },
      common.conditionOrig,
    ]),
    ...section('Packing', [common.packing(materials(editing)), common.packMethod, { ...packer, ...picked }]),
  ];
}

export const crating = (editing: Editing): ItemField[] =>
  common.inUsersUnits([
    ...section('Packing', [
      common.packing(crates(editing)),
      { text: 'PackingList', value: 'rcpacktypelist', nameOverride: 'dynPackingList', hidden: true },
    ]),
    ...section('Details', common.dimensions({ stopOutConvert: true })),
    {
      group: 'Padding',
      text: 'Crate Padding',
      value: 'xpad',
      disabled: true,
      convert: 'measure',
      forceConvert: 'mm',
      step: measureStep(),
    },
    { ...common.packMethod, group: 'Packing' },
  ]);
