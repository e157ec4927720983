import { navigate } from '#core/navigation/navigate';
import { editNotes } from '#core/notes/jobNotes';
import { barcode } from '#core/toolkit/barcode/barcode';
import type { Command } from '#core/view/controls/commands';
import { choose } from '#core/view/layers/actionSheet';
import { usesNumbers } from '#records/items/adding/itemNumbers';
import { getSetting, isYes } from '#session/codes';
import { placeQuestion } from './adding/catalogueTap';
import { takesScans } from './adding/scanning';
import { chooseAutoNumbering, openStartNumbers } from './adding/startNumbers';
import { catalogue, type Kind } from './catalogue/catalogue';
import { forgetTap } from './catalogue/tapped';
import { itemActions } from './items/itemActions';
import { refreshJob, syncInventory } from './job/refresh';
import { setSortAndGroup } from './list/arrangement';
import { focusOn } from './list/focus';
import { openAddresses } from './places/addresses';
import { chooseFilter } from './places/choice';
import { openCurrentRoom } from './places/currentRoom';
import { openRooms } from './places/picker';
import { lines } from './state/lines';
import { ALL, BLANK, place } from './state/place';
import { hasSideLists, screen, setMode, uses } from './state/screen';

async function openCatalogue(): Promise<void> {
  screen.isAdding = true;
  if (!screen.isAssets && !placeQuestion.isSettled && [place.room, place.dest].includes(BLANK)) await openRooms();
}

export function closeCatalogue(): void {
  screen.isAdding = false;
}

async function chooseMode(): Promise<void> {
  const answer = await choose(['Estimated', 'Actual']);
  if (!answer) return;
  setMode(answer === 'Actual' ? 'A' : 'E');
  forgetTap();
  focusOn(0);
  lines.list.scrollToTop();
  await catalogue.load();
}

async function editTicked(): Promise<void> {
  if (await itemActions.edit(lines.ticked())) lines.ticks.clear();
}

const label = (name: string, kind: string): string =>
  name === ALL ? `All ${kind}s` : name === BLANK ? `Blank ${kind}` : name;

const isRemoval = (): boolean => !screen.isAssets;
const hasTicks = (): boolean => isRemoval() && lines.ticked().length > 0;

const placeCommand: Command = {
  text: () => label(place.dest, 'Dest'),
  caption: () => label(place.room, 'Room'),
  shown: isRemoval,
  run: openRooms,
};

const links = new Map([
  ['Job Details', 'jobDetails.html?settitle=Details'],
  ['Job Summary', 'jobSummary.html?forcetitle=Summary'],
  ['Diary Summary', 'diary.html'],
]);

const linkName = (): string => getSetting('InventoryQuickLink').value.trim();

/** The job's notes, or the page that the office has put in their place. */
const notesCommand: Command = {
  text: () => (links.has(linkName()) ? linkName() : 'Notes'),
  run() {
    const link = links.get(linkName());
    return link ? navigate.toPage(link) : editNotes('inventory');
  },
};

const refreshCommand: Command = { text: 'Refresh', icon: 'refresh', run: refreshJob };

export const mainCommands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, shown: () => screen.isPhone && !hasTicks(), run: openCatalogue },
  { text: 'Edit Selected', badge: () => lines.ticked().length, primary: true, shown: hasTicks, run: editTicked },
  { text: () => (screen.mode === 'A' ? 'Act' : 'Est'), shown: isRemoval, run: chooseMode },
  { ...placeCommand, shown: () => isRemoval() && !hasSideLists() },
  {
    text: 'Scan',
    icon: 'barcode',
    shown: () => takesScans() && barcode.useLargeButton(),
    run: () => barcode.setStatus(),
  },
  { ...notesCommand, shown: isRemoval },
  { text: 'Sort &', caption: 'Group', shown: isRemoval, run: setSortAndGroup },
  {
    text: 'Filter',
    caption: () => (place.filter === 'Destinations' ? 'Dests' : place.filter),
    shown: () => isRemoval() && !hasSideLists(),
    run: chooseFilter,
  },
  {
    text: () => place.origin,
    caption: () => place.destination,
    shown: () => isRemoval() && isYes('InventorySelectAddresses'),
    run: openAddresses,
  },
  { text: 'Start', caption: 'Numbers', shown: () => isRemoval() && screen.mode === 'A', run: openStartNumbers },
  {
    text: 'Auto',
    caption: 'Numbering',
    icon: () => (usesNumbers() ? 'ticked' : 'void'),
    shown: isRemoval,
    run: chooseAutoNumbering,
  },
  { text: 'Sync', caption: 'Inventory', shown: isRemoval, run: () => syncInventory() },
  { ...refreshCommand, shown: isRemoval },
];

const kinds = (): Kind[] =>
  (['All', 'Furniture', 'Packing', 'Vehicle', 'PBO', 'Room'] as const).filter(
    (kind) => kind !== 'Vehicle' || uses.vehicles(),
  );

async function chooseKind(): Promise<void> {
  const kind = await choose(kinds());
  if (kind) await catalogue.setKind(kind);
}

const shortNames: Partial<Record<Kind, string>> = { Packing: 'Pkg', Vehicle: 'Veh' };

export const kindCommands = (): Command[] =>
  kinds().map((kind) => ({
    text: shortNames[kind] ?? kind,
    shown: isRemoval() && !screen.isPhone,
    pressed: catalogue.state.kind === kind,
    run: () => catalogue.setKind(kind),
  }));

export const catalogueCommands: Command[] = [
  { ...placeCommand, icon: 'home' },
  { text: () => catalogue.state.kind, icon: 'filter', shown: () => isRemoval() && screen.isPhone, run: chooseKind },
  { text: 'Group', caption: () => catalogue.state.group || 'None', shown: isRemoval, run: catalogue.toggleGroup },
  { text: 'Current Room', shown: () => isRemoval() && screen.isPhone, run: openCurrentRoom },
  { ...notesCommand, shown: () => isRemoval() && screen.isPhone },
  { ...refreshCommand, shown: () => screen.isAssets },
];

export const closeCommand: Command = { text: 'Close', primary: true, shown: () => screen.isPhone, run: closeCatalogue };

export const materialsCommand: Command = {
  text: 'Materials',
  icon: 'packing',
  iconOnly: true,
  run: () => navigate.toPage('materials.html?isJob=true&settitle=Materials'),
};
