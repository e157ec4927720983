/*
 * Builds the two button bars of an inventory row. createItemCommands makes one command for each
 * possible button, with its text and visibility fixed from the item at that moment, so the bars
 * must be built again when the item changes. createRowToolbars then picks from these: a fixed set
 * in asset management, a short one for a voided line, and otherwise the buttons that the office's
 * settings name. Where a bar needs a button that the general rules would hide, it spreads the
 * command and overrides `visible`.
 */
import { media } from '#core/media/media';
import { photoBadge, showItemPhotos } from '#core/media/photos/itemPhotos';
import { showReview } from '#core/review/showReview';
import type { Command } from '#core/view/controls/commands';
import { code } from '#records/codes/code';
import { isVoided } from '#records/items/voided';
import { getBuffer, getSetting, isSettingOn } from '#session/codes';
import { isValidKey } from '#values/varcheck';
import { scanLabelForItem } from '../adding/scanning';
import { copyProduct, editItemAndOfferSync } from '../assets/products';
import { itemActions } from '../items/itemActions';
import { syncInventory } from '../job/refresh';
import { hasDimensions, type InventoryItem, isProduct, modeOf } from '../state/line';
import { inventoryItems } from '../state/lines';
import { getAssembleMethods, inventorySettings, inventoryState } from '../state/screen';
import { activeItem } from './activeLine';

/**
 * These names are matched in lower case against the property names of createItemCommands, not
 * against the button texts: "Camera" finds the button that reads "Photo".
 */
const DEFAULT_MAIN_COMMANDS = 'Edit,Condition,Packing,Camera,Images';
const DEFAULT_SUB_COMMANDS = 'Quantity,Volume,Crating,Copy,Split,Special,Delete,Void,Scan,Checklist,Sort,Dest';

function getSpecialLabel({ rcspecial: specialCodes }: InventoryItem): string {
  if (!specialCodes) return 'Special';
  const codes = specialCodes.split(',').map((specialCode) => specialCode.trim());
  // A code without a description is shown as it is: if only A is described, as "Piano", then "A,
  // B" reads "Piano, B".
  return codes.map((specialCode) => getBuffer('Special Items', specialCode).value || specialCode).join(', ');
}

function getPackMethodLabel({ rcpackshortcut: packMethods }: InventoryItem): string {
  const methods = packMethods.split(',').map((method) => method.trim());
  // With several methods on the line, the one that comes last in the office's list names the
  // button, whatever their order on the line: for the list A,B,C, a line with "C,A" shows C.
  const currentMethod = getAssembleMethods().findLast(({ ccode: code }) => methods.includes(code));
  return currentMethod?.cdesc ?? 'None';
}

/** The answers are stored under the server's key, so a new vehicle has to be sent first. */
async function openVehicleChecklist(id: number): Promise<void> {
  // The key is looked up when the button is pressed, not taken from the item that the button was
  // built with.
  const vehicle = await inventoryItems.read(id);
  const vehicleKey = vehicle?.riid;
  if (!isValidKey(vehicleKey))
    return syncInventory('You must sync this job with Brantlow before running the checklist');
  // Only the first matching type is used. If the office has none, the button does nothing.
  const [reviewType] = await code.get({ type: 'Rating Type', keyAction: 'Inventory' });
  if (reviewType) await showReview({ type: reviewType.ccode, title: reviewType.cdesc, riid: vehicleKey });
}

/** Marks a button whose dialog also opens by itself for each new item. */
const createAutoCaption = (isAutomatic: boolean) => (isAutomatic ? { caption: 'Auto' } : {});

/** In its settings, the office chooses and orders the buttons by the names of these properties. */
export function createItemCommands(item: InventoryItem) {
  const id = item.tableID;
  // Mode "A" decides between the pairs of buttons: Copy, Split and Void are for actual items,
  // Quantity and Delete for the others. Delete also appears on an actual item while it is the
  // active one and its number was found twice; hasDuplicateNumber describes the active item alone,
  // hence the comparison of IDs there.
  const isActual = modeOf(item) === 'A';
  const isOn = (setting: string) => getSetting(setting).check('yes');
  const runWithId = (action: (id: number) => unknown) => () => action(id);
  return {
    edit: {
      text: 'Edit',
      icon: 'compose',
      ...createAutoCaption(inventorySettings.shouldOpenEditor()),
      run: runWithId(editItemAndOfferSync),
    },
    condition: {
      text: 'Condition',
      icon: 'condition',
      ...createAutoCaption(inventorySettings.shouldAskCondition()),
      run: runWithId(itemActions.condition),
    },
    packing: {
      text: 'Packing',
      icon: 'packing',
      ...createAutoCaption(inventorySettings.shouldAskPacking()),
      run: runWithId(itemActions.packing),
    },
    camera: { text: 'Photo', icon: 'camera', run: () => media.addPhoto(id, 'Remcost') },
    images: { text: 'Images', icon: 'imageView', badge: () => photoBadge(item), run: () => showItemPhotos(item) },
    quantity: { text: 'Quantity', icon: 'numeric', visible: !isActual, run: runWithId(itemActions.quantity) },
    volume: { text: 'Volume', icon: 'size', enabled: !hasDimensions(item), run: runWithId(itemActions.volume) },
    crating: { text: 'Crating', icon: 'crop', run: runWithId(itemActions.crating) },
    copy: { text: 'Copy', icon: 'copy', visible: isActual, run: runWithId(itemActions.copy) },
    split: { text: 'Split', icon: 'split', visible: isActual, run: runWithId(itemActions.split) },
    special: {
      text: getSpecialLabel(item),
      icon: 'furniture',
      visible: !isActual && isSettingOn('ShowSpecial'),
      run: runWithId(itemActions.special),
    },
    delete: {
      text: 'Delete',
      icon: 'trash',
      danger: true,
      visible: !isActual || (activeItem.hasDuplicateNumber && activeItem.id === id),
      run: () => itemActions.delete([id]),
    },
    void: {
      ...(isVoided(item) ? { text: 'Restore', icon: 'refresh' } : { text: 'Void', icon: 'void' }),
      visible: isActual,
      // "Void" and "Restore" run the same action with only the ID, so the direction is not decided
      // here.
      run: () => itemActions.void([id]),
    },
    scan: {
      text: 'Scan',
      icon: 'barcode',
      visible: isActual && inventorySettings.hasBarcodes(),
      run: runWithId(scanLabelForItem),
    },
    checklist: {
      text: 'Checklist',
      icon: 'review',
      visible: item.rctype === 'Vehicle',
      run: runWithId(openVehicleChecklist),
    },
    sort: {
      text: getPackMethodLabel(item),
      icon: 'messy',
      visible: isOn('UseAssembleDisassemble'),
      allowsDoubleTap: true,
      run: runWithId(itemActions.assemble),
    },
    dest: {
      text: 'Dest',
      icon: 'globe',
      visible: isOn('ShowDestinationQuick'),
      run: runWithId(itemActions.destination),
    },
  } satisfies Record<string, Command>;
}

function createAssetToolbars(item: InventoryItem): Command[][] {
  const commands = createItemCommands(item);
  const { edit, condition, camera, images, quantity, volume } = commands;
  // An item below a product can be deleted even if it is an actual one, so the usual visibility is
  // overridden.
  if (!isProduct(item)) return [[edit, condition, camera, images], [{ ...commands.delete, visible: true }]];
  // A product is copied by copyProduct instead of the general copy action, and its Copy and Void
  // buttons show in any mode.
  const copy = { ...commands.copy, visible: true, run: () => copyProduct(item.tableID) };
  return [
    [edit, camera, images],
    [quantity, volume, copy, { ...commands.void, visible: true }],
  ];
}

export function createRowToolbars(item: InventoryItem): Command[][] {
  // This comes before the test for voided lines, so a voided line in asset management keeps the
  // asset buttons.
  if (inventoryState.isAssetJob) return createAssetToolbars(item);
  const commands = createItemCommands(item);
  const isActual = modeOf(item) === 'A';
  // A voided line offers only its restoration, and deletion if it isn't an actual item. A
  // duplicate number makes no difference here.
  if (isVoided(item))
    return [
      [
        { ...commands.void, visible: true },
        { ...commands.delete, visible: !isActual },
      ],
    ];
  // The keys have to be in lower case, because findCommands lowers the names before it looks them
  // up. A command added with a capital in its key would never be found.
  const commandsByName = new Map<string, Command>(
    Object.entries({
      ...commands,
      conditionasset: commands.condition,
      // Usually, actual items can only be voided, and estimated ones only deleted. With these names, the office adds
      // the other button.
      deleteasset: { ...commands.delete, visible: isActual },
      voidasset: { ...commands.void, visible: !isActual },
    }),
  );
  // Unknown names are left out and the order of the setting is kept: "Void, foo, EDIT" gives Void,
  // then Edit.
  const findCommands = (names: string) =>
    names.split(',').flatMap((name) => commandsByName.get(name.trim().toLowerCase()) ?? []);
  // The defaults apply only to an empty setting. One that holds nothing but unknown names gives an
  // empty bar. A named button can still be hidden by its own `visible`.
  return [
    findCommands(getSetting('InventoryExpandMain').value || DEFAULT_MAIN_COMMANDS),
    findCommands(getSetting('InventoryExpandSub').value || DEFAULT_SUB_COMMANDS),
  ];
}
