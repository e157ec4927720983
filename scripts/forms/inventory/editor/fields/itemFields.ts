import { applyOfficeLayout } from '#core/toolkit/editor/officeLayout';
import { measureStep } from '#session/formats/measures';
import type { EditSession, Item, ItemField } from '../editSession';
import { editCondition, getVolumeStep, overrideVolume, updateDynamicTotal } from '../formActions';
import {
  addressLookup,
  createCodeLookup,
  createCrateLookup,
  createMaterialLookup,
  destinationLookup,
  packerLookup,
  roomLookup,
  scheduleLookup,
  weightLookup,
} from '../lookups';
import * as common from './common';

const { createSection, collapsed } = common;

const room: ItemField = { text: 'Room', value: 'rcroom', lookup: roomLookup };
const method: ItemField = { text: 'Method', value: 'rcto', id: 'Method', lookup: destinationLookup };
const origin: ItemField = { text: 'Origin', value: 'rcorigin', getText: true, lookup: addressLookup };
const destination: ItemField = { text: 'Destination', value: 'rcdestination', getText: true, lookup: addressLookup };
const packer: ItemField = { text: 'Packer', value: 'rcpacker', lookup: packerLookup };

const byTens = (text: string, value: keyof Item, id: string): ItemField => ({
  text,
  value,
  id,
  type: 'number',
  step: '10',
});

const labels: ItemField[] = [
  { text: 'Barcode', value: 'rcbarcode', id: 'Barcode', validate: { stopDuplicates: true } },
  {
    text: 'Lot Color',
    value: 'rclot',
    id: 'Lot',
    disabled: true,
    lookup: createCodeLookup('Colour', { action: true }),
  },
  { text: 'Lot Number', value: 'rctag', id: 'LotNumber' },
  { text: 'Serial No', value: 'rcserial' },
];

const contents: ItemField = {
  text: 'Details / Contents',
  value: 'rcpackdesc',
  type: 'area',
  height: '4em',
  lookup: createCodeLookup('Contents', { title: 'Details', multiple: true }),
};

const specialHandling: ItemField[] = [
  {
    text: 'Special',
    value: 'rcspecial',
    lookup: createCodeLookup('Special Items', {
      title: 'Special',
      short: 'ccode',
      line: 'cdesc',
      action: true,
      multiple: true,
    }),
  },
  byTens('Gross Lbs', 'rcgrosslbs', 'GrossLbs'),
  byTens('Lbs', 'rclbstotal', 'Lbs'),
  byTens('Kgs', 'rckgstotal', 'Kgs'),
  byTens('Value', 'rcinstotal', 'Value'),
  { text: 'Weight', value: 'rcweight', lookup: weightLookup },
];

const ownFields = (editing: EditSession): ItemField[] => [
  ...createSection('Details', [common.descriptionField, common.itemNumberField]),
  ...createSection('Details', labels, collapsed),
  ...createSection('Details', [
    common.quantityField,
    common.createUnitVolumeField(),
    common.createTotalVolumeField(),
    ...common.createDimensionFields({ ...collapsed, ...common.updateVolumeOnChange(editing) }),
    { text: 'Crate Padding', value: 'xpad', groupClass: 'detailsHide' },
    common.originConditionField,
    common.destinationConditionField,
  ]),
  ...createSection('Location', [room, method, { ...origin, ...collapsed }, { ...destination, ...collapsed }]),
  ...createSection('Packing', [
    common.createPackingField(createMaterialLookup(editing)),
    common.packMethodField,
    packer,
    contents,
  ]),
  ...createSection('Special Handling', specialHandling, { groupClass: 'hideable' }),
  common.photosField,
];

const named = <T>(names: string, value: T) => Object.fromEntries(names.split(' ').map((name) => [name, value]));

/** The office's own layout, where it has one, names our lists and actions by these words. */
export const editorFields = (editing: EditSession): ItemField[] =>
  applyOfficeLayout<Item>('InventoryEditTemplate', common.applyUserUnits(ownFields(editing)), {
    table: 'Remcost',
    actions: { updateDynamicTotal, editCondition, overrideVolume: (form) => overrideVolume(editing, form) },
    steps: { getVolumeStep: getVolumeStep(), dimensionStep: measureStep() },
    lookups: {
      ...named('roomList roomListMulti roomListTemplate EditRooms EditRoomsMulti', roomLookup),
      ...named('destList destListMulti destListTemplate EditMethod EditMethodMulti', destinationLookup),
      ...named('invAddressFromList invAddressToList addressListLookupTemplate', addressLookup),
      ...named('packingListTemplate Packing PrePacking', createMaterialLookup(editing)),
      ...named('cratePackList PackingCrate PrePackingCrate', createCrateLookup(editing)),
      packerList: packerLookup,
      weightList: weightLookup,
      ChangeSchedule: { func: scheduleLookup.func },
    },
  });

export function editMulti(editing: EditSession): ItemField[] {
  const picked: ItemField = { onChange: (_, column) => editing.pickedColumns.add(column) };
  return [
    ...createSection('Details', [method, room], picked),
    ...createSection('Location', [origin, destination], picked),
    ...createSection('Details', [
      { text: 'Location', value: 'rclocation', lookup: { filter: 'Details', column: 'ccode' }, ...picked },
      common.originConditionField,
    ]),
    ...createSection('Packing', [
      common.createPackingField(createMaterialLookup(editing)),
      common.packMethodField,
      { ...packer, ...picked },
    ]),
  ];
}

export const crateFields = (editing: EditSession): ItemField[] =>
  common.applyUserUnits([
    ...createSection('Packing', [
      common.createPackingField(createCrateLookup(editing)),
      { text: 'PackingList', value: 'rcpacktypelist', nameOverride: 'dynPackingList', hidden: true },
    ]),
    ...createSection('Details', common.createDimensionFields({ stopOutConvert: true })),
    {
      group: 'Padding',
      text: 'Crate Padding',
      value: 'xpad',
      disabled: true,
      convert: 'measure',
      forceConvert: 'mm',
      step: measureStep(),
    },
    { ...common.packMethodField, group: 'Packing' },
  ]);
