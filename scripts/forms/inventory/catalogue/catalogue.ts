import { batch, computed, signal, untracked } from '@preact/signals-core';
import { findRowByLetter } from '#core/toolkit/lookup/alphabet';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { DataSource } from '#core/view/lists/dataSource';
import type { Code } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { code } from '#records/codes/code';
import type { CodeFilter } from '#records/codes/codeTable';
import { getSetting } from '#session/codes';
import { createState, current } from '#session/current';
import { translate } from '#session/language/translation';
import { trackLatest } from '#values/trackLatest';
import { varcheck } from '#values/varcheck';
import { inventoryState } from '../state/screen';
import { selectedPlace, toStoredName } from '../state/selectedPlace';

const columns = [
  'tableID',
  'ctype',
  'ccode',
  'cdesc',
  'cnumber',
  'cmeters',
  'ckgs',
  'clbs',
  'cdeftype',
  'cpacktypelist',
  'cdefpack',
  'cpackused',
  'ccost',
  'cprice',
  'cspecial',
  'cdepth',
  'cheight',
  'cwidth',
  'cmake',
  'cmodel',
  'cyear',
  'cshowbrch',
  'cshowcc',
] as const;

/** Something to add. A client's products come with all their columns. */
export type CatalogueEntry = Pick<Code, (typeof columns)[number]> & Partial<Code>;

/** By this its lines are known. */
export const catalogueKeyOfEntry = ({ ctype, ccode }: CatalogueEntry): string => `${ctype} ${ccode}`;

const kinds = {
  All: { type: 'Furniture,Packing' },
  Furniture: { type: 'Furniture' },
  Packing: { type: 'Packing' },
  Vehicle: { type: 'Vehicle', template: 'Y' },
  PBO: { type: 'Packing', packMethod: 'PBO' },
  Room: { type: 'Furniture,Packing' },
} satisfies Record<string, CodeFilter>;

export type CatalogueKind = keyof typeof kinds;

const state = createState({
  kind: 'All' as CatalogueKind,
  group: '',
  /** Only what is usual in the chosen room. */
  isNarrowed: false,
});

const entries = new DataSource<CatalogueEntry>({ search: ['cdesc'] });
const loaded = signal<readonly CatalogueEntry[] | undefined>(undefined);
const startLoad = trackLatest();

/** All where nothing is usual in the room. */
const usualHere = computed(() => {
  const room = state.isNarrowed && toStoredName(selectedPlace.roomCode);
  const usual = room ? loaded.value?.filter(({ cdeftype }) => cdeftype.includes(room)) : [];
  return usual?.length ? usual : loaded.value;
});

function read(): Promise<CatalogueEntry[]> {
  const { kind, group } = state;
  const { rbrch, rtype, rcorpid } = current.removal;
  if (inventoryState.isAssetJob) return code.get({ type: 'Object', def: 'Y', corpid: rcorpid });
  const filter = {
    ...kinds[kind],
    estAct: inventoryState.mode === 'A' ? 'Act' : 'Est',
    ...omitBlank({ group, showbranchopt: rbrch, showccopt: rtype }),
    domestic: !varcheck.match(current.user.cdaskarel, 'C'),
  };
  return code.get(filter, undefined, { fields: columns });
}

const { compare } = new Intl.Collator();

function inReadingOrder(rows: readonly CatalogueEntry[]): CatalogueEntry[] {
  const named = rows.map((entry) => ({ entry, name: translate(entry.cdesc) }));
  return named.sort((a, b) => compare(a.name, b.name)).map(({ entry }) => entry);
}

async function load(): Promise<void> {
  const isNewest = startLoad();
  const rows = await read();
  if (!isNewest()) return;
  batch(() => {
    loaded.value = inReadingOrder(code.branchFilter(rows));
    entries.search('');
  });
}

/** "Room" without a room is the whole catalogue, and stays so in each that is picked. */
function setKind(wanted: string): Promise<void> {
  const holds = Object.hasOwn(kinds, wanted) && (wanted !== 'Room' || toStoredName(selectedPlace.room));
  state.kind = holds ? (wanted as CatalogueKind) : 'All';
  state.isNarrowed = state.kind === 'Room';
  return load();
}

async function pickGroup(): Promise<string | undefined> {
  const groups = await code.getByType('Inv Group', ['csort', 'cdesc']);
  const rows = groups.filter(({ cdesc }) => cdesc !== 'All');
  const first = rows.length ? { ccode: 'All', cdesc: 'All' } : undefined;
  const picked = await globalLookup.pick({ title: 'Furniture Group', rows, first, line: 'cdesc', isAlternate: true });
  return picked && toStoredName(picked.row.cdesc);
}

/** A group that is set is cleared by the same button. */
async function toggleGroup(): Promise<void> {
  const group = state.group ? '' : await pickGroup();
  if (group === undefined) return;
  state.group = group;
  await load();
}

async function selectAlpha(letter: string): Promise<void> {
  if (state.group) await toggleGroup();
  const entry = findRowByLetter(letter, entries.visibleRows, ({ cdesc }) => translate(cdesc));
  if (entry) entries.scrollToRow(entry, 'start');
}

/** What can be added to the current job, in the user's language and order. */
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

  /** A room that is picked starts a new search, among what is usual there unless the user wants all. */
  showSelectedRoom(): void {
    state.isNarrowed = state.kind !== 'All';
    entries.search('');
  },

  /** Run inside an `effect`: the list follows what is loaded, and the room. */
  updateEntries(): void {
    const rows = usualHere.value;
    if (rows)
      untracked(() => {
        entries.set(rows);
        entries.scrollToTop();
      });
  },

  close(): void {
    startLoad();
    loaded.value = undefined;
    entries.clear();
  },
};
