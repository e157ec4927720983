import { navigate } from '#core/navigation/navigate';
import { editJobNotes } from '#core/notes/jobNotes';
import { barcode } from '#core/toolkit/barcode/barcode';
import type { Command } from '#core/view/controls/commands';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { areItemNumbersAutomatic } from '#records/items/adding/itemNumbers';
import { getSetting, isSettingOn } from '#session/codes';
import { placeQuestion } from './adding/catalogueTap';
import { canScan } from './adding/scanning';
import { chooseAutoNumbering, editStartNumbers } from './adding/startNumbers';
import { type CatalogueKind, catalogue } from './catalogue/catalogue';
import { clearLastTap } from './catalogue/lastTap';
import { itemActions } from './items/itemActions';
import { refreshJob, syncInventory } from './job/refresh';
import { activateItem } from './list/activeLine';
import { chooseSortAndGroup } from './list/sortAndGroup';
import { chooseItemAddresses } from './places/addresses';
import { openCurrentRoom } from './places/currentRoom';
import { openPlacePicker } from './places/placePicker';
import { choosePlaceFilter } from './places/selectPlace';
import { inventoryItems } from './state/lines';
import { hasSideLists, inventorySettings, inventoryState, setMode } from './state/screen';
import { ALL_PLACES, NO_PLACE, selectedPlace } from './state/selectedPlace';

/** "Blank" is only a filter, so ask for the room and destination of new items. */
async function openCatalogue(): Promise<void> {
  inventoryState.isCatalogueOpen = true;
  const isPlaceBlank = [selectedPlace.room, selectedPlace.dest].includes(NO_PLACE);
  if (!inventoryState.isAssetJob && !placeQuestion.isAnswered && isPlaceBlank) await openPlacePicker();
}

export function closeCatalogue(): void {
  inventoryState.isCatalogueOpen = false;
}

async function chooseMode(): Promise<void> {
  const answer = await showActionSheet(['Estimated', 'Actual']);
  if (!answer) return;
  setMode(answer === 'Actual' ? 'A' : 'E');
  clearLastTap();
  activateItem(0);
  inventoryItems.list.scrollToTop();
  await catalogue.load();
}

async function editTicked(): Promise<void> {
  if (await itemActions.edit(inventoryItems.tickedIds())) inventoryItems.ticks.clear();
}

function formatPlace(name: string, kind: 'Room' | 'Dest'): string {
  if (name === ALL_PLACES) return `All ${kind}s`;
  return name === NO_PLACE ? `Blank ${kind}` : name;
}

/** Asset management needs only a few of the buttons. */
const isRemovalJob = (): boolean => !inventoryState.isAssetJob;
const hasTicks = (): boolean => isRemovalJob() && inventoryItems.tickedIds().length > 0;

const placeCommand: Command = {
  text: () => formatPlace(selectedPlace.dest, 'Dest'),
  caption: () => formatPlace(selectedPlace.room, 'Room'),
  visible: isRemovalJob,
  run: openPlacePicker,
};

const quickLinks = new Map([
  ['Job Details', 'jobDetails.html?settitle=Details'],
  ['Job Summary', 'jobSummary.html?forcetitle=Summary'],
  ['Diary Summary', 'diary.html'],
]);

const getQuickLinkName = (): string => getSetting('InventoryQuickLink').value.trim();

/** The office can replace this button by a link to another page. */
const notesCommand: Command = {
  text: () => (quickLinks.has(getQuickLinkName()) ? getQuickLinkName() : 'Notes'),
  run() {
    const address = quickLinks.get(getQuickLinkName());
    return address ? navigate.toPage(address) : editJobNotes('inventory');
  },
};

const refreshCommand: Command = { text: 'Refresh', icon: 'refresh', run: refreshJob };

export const mainCommands: Command[] = [
  {
    text: 'Add',
    icon: 'plus',
    primary: true,
    visible: () => inventoryState.isPhone && !hasTicks(),
    run: openCatalogue,
  },
  {
    text: 'Edit Selected',
    badge: () => inventoryItems.tickedIds().length,
    primary: true,
    visible: hasTicks,
    run: editTicked,
  },
  { text: () => (inventoryState.mode === 'A' ? 'Act' : 'Est'), visible: isRemovalJob, run: chooseMode },
  { ...placeCommand, visible: () => isRemovalJob() && !hasSideLists() },
  {
    text: 'Scan',
    icon: 'barcode',
    visible: () => canScan() && barcode.useLargeButton(),
    run: () => barcode.setStatus(),
  },
  { ...notesCommand, visible: isRemovalJob },
  { text: 'Sort &', caption: 'Group', visible: isRemovalJob, run: chooseSortAndGroup },
  {
    text: 'Filter',
    caption: () => (selectedPlace.filter === 'Destinations' ? 'Dests' : selectedPlace.filter),
    visible: () => isRemovalJob() && !hasSideLists(),
    run: choosePlaceFilter,
  },
  {
    text: () => selectedPlace.originAddress,
    caption: () => selectedPlace.destinationAddress,
    visible: () => isRemovalJob() && isSettingOn('InventorySelectAddresses'),
    run: chooseItemAddresses,
  },
  {
    text: 'Start',
    caption: 'Numbers',
    visible: () => isRemovalJob() && inventoryState.mode === 'A',
    run: editStartNumbers,
  },
  {
    text: 'Auto',
    caption: 'Numbering',
    icon: () => (areItemNumbersAutomatic() ? 'ticked' : 'void'),
    visible: isRemovalJob,
    run: chooseAutoNumbering,
  },
  { text: 'Sync', caption: 'Inventory', visible: isRemovalJob, run: () => syncInventory() },
  { ...refreshCommand, visible: isRemovalJob },
];

const getCatalogueKinds = (): CatalogueKind[] =>
  (['All', 'Furniture', 'Packing', 'Vehicle', 'PBO', 'Room'] as const).filter(
    (kind) => kind !== 'Vehicle' || inventorySettings.hasVehicles(),
  );

async function chooseKind(): Promise<void> {
  const kind = await showActionSheet(getCatalogueKinds());
  if (kind) await catalogue.setKind(kind);
}

const shortKindNames: Partial<Record<CatalogueKind, string>> = { Packing: 'Pkg', Vehicle: 'Veh' };

/** On a phone, a menu has the same choices. */
export const createKindCommands = (): Command[] =>
  getCatalogueKinds().map((kind) => ({
    text: shortKindNames[kind] ?? kind,
    visible: isRemovalJob() && !inventoryState.isPhone,
    pressed: catalogue.state.kind === kind,
    run: () => catalogue.setKind(kind),
  }));

export const catalogueCommands: Command[] = [
  { ...placeCommand, icon: 'home' },
  {
    text: () => catalogue.state.kind,
    icon: 'filter',
    visible: () => isRemovalJob() && inventoryState.isPhone,
    run: chooseKind,
  },
  { text: 'Group', caption: () => catalogue.state.group || 'None', visible: isRemovalJob, run: catalogue.toggleGroup },
  { text: 'Current Room', visible: () => isRemovalJob() && inventoryState.isPhone, run: openCurrentRoom },
  { ...notesCommand, visible: () => isRemovalJob() && inventoryState.isPhone },
  { ...refreshCommand, visible: () => inventoryState.isAssetJob },
];

export const closeCatalogueCommand: Command = {
  text: 'Close',
  primary: true,
  visible: () => inventoryState.isPhone,
  run: closeCatalogue,
};

export const materialsCommand: Command = {
  text: 'Materials',
  icon: 'packing',
  iconOnly: true,
  run: () => navigate.toPage('materials.html?isJob=true&settitle=Materials'),
};
