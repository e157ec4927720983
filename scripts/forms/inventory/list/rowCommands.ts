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
import { hasDimensions, isProduct, type Line, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { getAssembleMethods, inventorySettings, inventoryState } from '../state/screen';
import { activeLine } from './activeLine';

const MAIN = 'Edit,Condition,Packing,Camera,Images';
const SUB = 'Quantity,Volume,Crating,Copy,Split,Special,Delete,Void,Scan,Checklist,Sort,Dest';

const specialLabel = ({ rcspecial }: Line): string =>
  rcspecial
    ? rcspecial
        .split(',')
        .map((one) => getBuffer('Special Items', one.trim()).value || one.trim())
        .join(', ')
    : 'Special';

function assembleLabel({ rcpackshortcut }: Line): string {
  const methods = rcpackshortcut.split(',').map((method) => method.trim());
  return getAssembleMethods().findLast(({ ccode }) => methods.includes(ccode))?.cdesc ?? 'None';
}

/** The questions about a vehicle. Their answers name it by the office's key, which it gets at its first sync. */
async function launchReview(id: number): Promise<void> {
  const riid = (await lines.read(id))?.riid;
  if (!isValidKey(riid)) return syncInventory('You must sync this job with Brantlow before running the checklist');
  const [type] = await code.get({ type: 'Rating Type', keyAction: 'Inventory' });
  if (type) await showReview({ type: type.ccode, title: type.cdesc, riid });
}

/** The buttons whose windows open by themselves after an add say so. */
const auto = (isOn: boolean) => (isOn ? { caption: 'Auto' } : {});

/** Everything that can be done to a line, by the names that the office uses for its order. */
export function createLineCommands(line: Line) {
  const id = line.tableID;
  const isActual = modeOf(line) === 'A';
  const isOn = (setting: string) => getSetting(setting).check('yes');
  const on = (action: (id: number) => unknown) => () => action(id);
  return {
    edit: { text: 'Edit', icon: 'compose', ...auto(inventorySettings.shouldOpenEditor()), run: on(editLine) },
    condition: {
      text: 'Condition',
      icon: 'condition',
      ...auto(inventorySettings.shouldAskCondition()),
      run: on(itemActions.condition),
    },
    packing: {
      text: 'Packing',
      icon: 'packing',
      ...auto(inventorySettings.shouldAskPacking()),
      run: on(itemActions.packing),
    },
    camera: { text: 'Photo', icon: 'camera', run: () => media.addPhoto(id, 'Remcost') },
    images: { text: 'Images', icon: 'imageView', badge: () => photoBadge(line), run: () => showItemPhotos(line) },
    quantity: { text: 'Quantity', icon: 'numeric', visible: !isActual, run: on(itemActions.quantity) },
    volume: { text: 'Volume', icon: 'size', enabled: !hasDimensions(line), run: on(itemActions.volume) },
    crating: { text: 'Crating', icon: 'crop', run: on(itemActions.crating) },
    copy: { text: 'Copy', icon: 'copy', visible: isActual, run: on(itemActions.copy) },
    split: { text: 'Split', icon: 'split', visible: isActual, run: on(itemActions.split) },
    special: {
      text: specialLabel(line),
      icon: 'furniture',
      visible: !isActual && isSettingOn('ShowSpecial'),
      run: on(itemActions.special),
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
      run: on(scanLabelForLine),
    },
    checklist: { text: 'Checklist', icon: 'review', visible: line.rctype === 'Vehicle', run: on(launchReview) },
    sort: {
      text: assembleLabel(line),
      icon: 'messy',
      visible: isOn('UseAssembleDisassemble'),
      allowsDoubleTap: true,
      run: on(itemActions.assemble),
    },
    dest: { text: 'Dest', icon: 'globe', visible: isOn('ShowDestinationQuick'), run: on(itemActions.destination) },
  } satisfies Record<string, Command>;
}

function assetBars(line: Line): Command[][] {
  const all = createLineCommands(line);
  if (!isProduct(line)) return [[all.edit, all.condition, all.camera, all.images], [{ ...all.delete, visible: true }]];
  const copy = { ...all.copy, visible: true, run: () => copyProduct(line.tableID) };
  return [
    [all.edit, all.camera, all.images],
    [all.quantity, all.volume, copy, { ...all.void, visible: true }],
  ];
}

/** The rows of buttons beneath a line of the list. */
export function createRowToolbars(line: Line): Command[][] {
  if (inventoryState.isAssetJob) return assetBars(line);
  const all = createLineCommands(line);
  if (isVoided(line))
    return [
      [
        { ...all.void, visible: true },
        { ...all.delete, visible: modeOf(line) === 'E' },
      ],
    ];
  const named = new Map<string, Command>(
    Object.entries({
      ...all,
      // By these an office lets its crews delete actual lines, or void estimated ones.
      conditionasset: all.condition,
      deleteasset: { ...all.delete, visible: modeOf(line) === 'A' },
      voidasset: { ...all.void, visible: modeOf(line) === 'E' },
    }),
  );
  const bar = (names: string) => names.split(',').flatMap((name) => named.get(name.trim().toLowerCase()) ?? []);
  return [bar(getSetting('InventoryExpandMain').value || MAIN), bar(getSetting('InventoryExpandSub').value || SUB)];
}
