import { media } from '#core/media/media';
import { photoBadge, showItemPhotos } from '#core/media/photos/itemPhotos';
import { showReview } from '#core/review/showReview';
import type { Command } from '#core/view/controls/commands';
import { code } from '#records/codes/code';
import { isVoided } from '#records/items/voided';
import { getBuffer, getSetting, isSettingOn } from '#session/codes';
import { isValidKey } from '#values/varcheck';
import { scanLabelForLine } from '../adding/scanning';
import { copyProduct, editLine } from '../assets/products';
import { itemActions } from '../items/itemActions';
import { syncInventory } from '../job/refresh';
import { hasDimensions, type InventoryLine, isProduct, modeOf } from '../state/line';
import { inventoryLines } from '../state/lines';
import { getAssembleMethods, inventorySettings, inventoryState } from '../state/screen';
import { activeLine } from './activeLine';

/** The buttons in the first and second row below a line, if the office has chosen no others. */
const DEFAULT_MAIN_COMMANDS = 'Edit,Condition,Packing,Camera,Images';
const DEFAULT_SUB_COMMANDS = 'Quantity,Volume,Crating,Copy,Split,Special,Delete,Void,Scan,Checklist,Sort,Dest';

const getSpecialLabel = ({ rcspecial }: InventoryLine): string =>
  rcspecial
    ? rcspecial
        .split(',')
        .map((specialCode) => getBuffer('Special Items', specialCode.trim()).value || specialCode.trim())
        .join(', ')
    : 'Special';

function getAssembleLabel({ rcpackshortcut }: InventoryLine): string {
  const methods = rcpackshortcut.split(',').map((method) => method.trim());
  return getAssembleMethods().findLast(({ ccode }) => methods.includes(ccode))?.cdesc ?? 'None';
}

/**
 * Opens the checklist of a vehicle. Its answers are stored with the office's key of the vehicle (`riid`). If the
 * vehicle has none yet, offers to synchronise the job first.
 */
async function launchReview(id: number): Promise<void> {
  const riid = (await inventoryLines.read(id))?.riid;
  if (!isValidKey(riid)) return syncInventory('You must sync this job with Brantlow before running the checklist');
  const [type] = await code.get({ type: 'Rating Type', keyAction: 'Inventory' });
  if (type) await showReview({ type: type.ccode, title: type.cdesc, riid });
}

/** Labels a button whose window also opens by itself after an item was added. */
const createAutoCaption = (isAutomatic: boolean) => (isAutomatic ? { caption: 'Auto' } : {});

/**
 * Returns the buttons for everything that the user can do with a line of the inventory. Offices choose and order them
 * by the names of these properties.
 */
export function createLineCommands(line: InventoryLine) {
  const id = line.tableID;
  const isActual = modeOf(line) === 'A';
  const isOn = (setting: string) => getSetting(setting).check('yes');
  const runWithId = (action: (id: number) => unknown) => () => action(id);
  return {
    edit: {
      text: 'Edit',
      icon: 'compose',
      ...createAutoCaption(inventorySettings.shouldOpenEditor()),
      run: runWithId(editLine),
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
    images: { text: 'Images', icon: 'imageView', badge: () => photoBadge(line), run: () => showItemPhotos(line) },
    quantity: { text: 'Quantity', icon: 'numeric', visible: !isActual, run: runWithId(itemActions.quantity) },
    volume: { text: 'Volume', icon: 'size', enabled: !hasDimensions(line), run: runWithId(itemActions.volume) },
    crating: { text: 'Crating', icon: 'crop', run: runWithId(itemActions.crating) },
    copy: { text: 'Copy', icon: 'copy', visible: isActual, run: runWithId(itemActions.copy) },
    split: { text: 'Split', icon: 'split', visible: isActual, run: runWithId(itemActions.split) },
    special: {
      text: getSpecialLabel(line),
      icon: 'furniture',
      visible: !isActual && isSettingOn('ShowSpecial'),
      run: runWithId(itemActions.special),
    },
    delete: {
      text: 'Delete',
      icon: 'trash',
      danger: true,
      visible: !isActual || (activeLine.hasDuplicateNumber && activeLine.id === id),
      run: () => itemActions.delete([id]),
    },
    void: {
      ...(isVoided(line) ? { text: 'Restore', icon: 'refresh' } : { text: 'Void', icon: 'void' }),
      visible: isActual,
      run: () => itemActions.void([id]),
    },
    scan: {
      text: 'Scan',
      icon: 'barcode',
      visible: isActual && inventorySettings.hasBarcodes(),
      run: runWithId(scanLabelForLine),
    },
    checklist: { text: 'Checklist', icon: 'review', visible: line.rctype === 'Vehicle', run: runWithId(launchReview) },
    sort: {
      text: getAssembleLabel(line),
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

/** Returns the rows of buttons for a product or an item of asset management. */
function createAssetToolbars(line: InventoryLine): Command[][] {
  const commands = createLineCommands(line);
  const { edit, condition, camera, images, quantity, volume } = commands;
  if (!isProduct(line)) return [[edit, condition, camera, images], [{ ...commands.delete, visible: true }]];
  const copy = { ...commands.copy, visible: true, run: () => copyProduct(line.tableID) };
  return [
    [edit, camera, images],
    [quantity, volume, copy, { ...commands.void, visible: true }],
  ];
}

/**
 * Returns the rows of buttons that are below the active line of the inventory. For removals, the office can choose the
 * buttons and their order. Its settings name them with commas, such as "Edit,Camera".
 */
export function createRowToolbars(line: InventoryLine): Command[][] {
  if (inventoryState.isAssetJob) return createAssetToolbars(line);
  const commands = createLineCommands(line);
  if (isVoided(line))
    return [
      [
        { ...commands.void, visible: true },
        { ...commands.delete, visible: modeOf(line) === 'E' },
      ],
    ];
  const commandsByName = new Map<string, Command>(
    Object.entries({
      ...commands,
      conditionasset: commands.condition,
      // With these two names, an office lets its crews delete actual lines too, and void estimated ones.
      deleteasset: { ...commands.delete, visible: modeOf(line) === 'A' },
      voidasset: { ...commands.void, visible: modeOf(line) === 'E' },
    }),
  );
  const findCommands = (names: string) =>
    names.split(',').flatMap((name) => commandsByName.get(name.trim().toLowerCase()) ?? []);
  return [
    findCommands(getSetting('InventoryExpandMain').value || DEFAULT_MAIN_COMMANDS),
    findCommands(getSetting('InventoryExpandSub').value || DEFAULT_SUB_COMMANDS),
  ];
}
