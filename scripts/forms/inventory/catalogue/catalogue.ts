import { batch, computed, signal, untracked } from '@preact/signals-core';
import { findRowByLetter } from '#core/toolkit/lookup/alphabet';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { DataSource } from '#core/view/lists/dataSource';
import type { ReferenceData } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { code } from '#records/codes/code';
import type { CodeFilter } from '#records/codes/codeTable';
import { getSetting } from '#session/codes';
import { createState, current } from '#session/current';
import { translate } from '#session/language/translation';
import { trackLatestCall } from '#values/trackLatest';
import { varcheck } from '#values/varcheck';
import { inventoryState } from '../state/screen';
import { selectedPlace, toStoredPlaceName } from '../state/selectedPlace';

/** The list needs these columns, and new items get their values from them. */
const entryColumns = [
  'tableID',
  'ctype', // "Furniture", "Packing" or "Vehicle"
  'ccode',
  'cdesc', // the name
  'cnumber',
  'cmeters', // the volume
  'ckgs',
  'clbs',
  'cdeftype', // the rooms in which it is usual
  'cpacktypelist', // the packing materials that it needs
  'cdefpack', // the packing material, for companies that allow only one for each item
  'cpackused', // the quantity of this material
  'ccost',
  'cprice',
  'cspecial',
  'cdepth',
  'cheight',
  'cwidth',
  'cmake',
  'cmodel',
  'cyear',
  'cshowbrch', // the branches that offer it
  'cshowcc', // the types of jobs for which it is offered
] as const;

/** The products of asset management come with all their columns. */
export type CatalogueEntry = Pick<ReferenceData, (typeof entryColumns)[number]> & Partial<ReferenceData>;

/** `catalogueKeyOfItem` returns the same key for an item that was added from this entry. */
export const catalogueKeyOfEntry = ({ ctype: type, ccode: entryCode }: CatalogueEntry): string =>
  `${type} ${entryCode}`;

/** "PBO" are cartons that the owner packs. */
const filtersByKind = {
  All: { type: 'Furniture,Packing' },
  Furniture: { type: 'Furniture' },
  Packing: { type: 'Packing' },
  Vehicle: { type: 'Vehicle', template: 'Y' },
  PBO: { type: 'Packing', packMethod: 'PBO' },
  Room: { type: 'Furniture,Packing' },
} satisfies Record<string, CodeFilter>;

export type CatalogueKind = keyof typeof filtersByKind;

const state = createState({
  kind: 'All' as CatalogueKind,
  group: '',
  isLimitedToRoom: false,
});

const entries = new DataSource<CatalogueEntry>({ search: ['cdesc'] });
const loadedEntries = signal<readonly CatalogueEntry[] | undefined>(undefined);
const startLoad = trackLatestCall();

/** If nothing is usual in the selected room, all entries are listed. */
const entriesForRoom = computed(() => {
  const roomCode = state.isLimitedToRoom && toStoredPlaceName(selectedPlace.roomCode);
  const usualEntries = roomCode
    ? loadedEntries.value?.filter(({ cdeftype: usualRooms }) => usualRooms.includes(roomCode))
    : [];
  return usualEntries?.length ? usualEntries : loadedEntries.value;
});

function readEntries(): Promise<CatalogueEntry[]> {
  const { kind, group } = state;
  const { rbrch: branch, rtype: jobType, rcorpid: clientId } = current.removal;
  if (inventoryState.isAssetJob) return code.get({ type: 'Object', def: 'Y', corpid: clientId });
  const isCorporateUser = varcheck.match(current.user.cdaskarel, 'C');
  const filter = {
    ...filtersByKind[kind],
    estAct: inventoryState.mode === 'A' ? 'Act' : 'Est',
    ...omitBlank({ group, showbranchopt: branch, showccopt: jobType }),
    domestic: !isCorporateUser, // corporate users only see furniture for corporate jobs
  };
  return code.get(filter, undefined, { fields: entryColumns });
}

const { compare } = new Intl.Collator();

function sortByTranslatedName(rows: readonly CatalogueEntry[]): CatalogueEntry[] {
  const namedEntries = rows.map((entry) => ({ entry, name: translate(entry.cdesc) }));
  return namedEntries.sort((a, b) => compare(a.name, b.name)).map(({ entry }) => entry);
}

async function load(): Promise<void> {
  const isLatestLoad = startLoad();
  const rows = await readEntries();
  if (!isLatestLoad()) return;
  batch(() => {
    loadedEntries.value = sortByTranslatedName(code.branchFilter(rows));
    entries.search('');
  });
}

/** The office's default may be an unknown kind, or "Room" although no room is selected. */
function setKind(kind: string): Promise<void> {
  const isAvailable = Object.hasOwn(filtersByKind, kind) && (kind !== 'Room' || toStoredPlaceName(selectedPlace.room));
  state.kind = isAvailable ? (kind as CatalogueKind) : 'All';
  state.isLimitedToRoom = state.kind === 'Room';
  return load();
}

/** Returns undefined if the user cancels. */
async function chooseGroup(): Promise<string | undefined> {
  const groups = await code.getByType('Inv Group', ['csort', 'cdesc']);
  const rows = groups.filter(({ cdesc: name }) => name !== 'All');
  const first = rows.length ? { ccode: 'All', cdesc: 'All' } : undefined;
  const choice = await globalLookup.pick({ title: 'Furniture Group', rows, first, line: 'cdesc', isAlternate: true });
  return choice && toStoredPlaceName(choice.row.cdesc); // "All" becomes an empty text, as for rooms
}

async function toggleGroup(): Promise<void> {
  const group = state.group ? '' : await chooseGroup();
  if (group === undefined) return;
  state.group = group;
  await load();
}

/** Scrolls to the first entry that begins with this letter. */
async function selectAlpha(letter: string): Promise<void> {
  if (state.group) await toggleGroup();
  const entry = findRowByLetter(letter, entries.visibleRows, ({ cdesc: name }) => translate(name));
  if (entry) entries.scrollToRow(entry, 'start');
}

export const catalogue = {
  state,
  entries,
  load,
  setKind,
  toggleGroup,
  selectAlpha,

  open(): Promise<void> {
    state.group = '';
    return setKind(getSetting('InventoryDefaultListView').value);
  },

  /**
   * After the user has picked a room, the catalogue only lists what is usual there. With the kind "All", it still lists
   * everything.
   */
  showSelectedRoom(): void {
    state.isLimitedToRoom = state.kind !== 'All';
    entries.search('');
  },

  /** Run this in an `effect`, so that it runs again when the user selects another room. */
  updateEntries(): void {
    const rows = entriesForRoom.value;
    if (rows)
      untracked(() => {
        entries.set(rows);
        entries.scrollToTop();
      });
  },

  close(): void {
    startLoad(); // ignore the result of a load that is still running
    loadedEntries.value = undefined;
    entries.clear();
  },
};
