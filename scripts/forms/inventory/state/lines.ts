import { batch, computed, signal } from '@preact/signals-core';
import { DataSource } from '#core/view/lists/dataSource';
import { ReactiveSet } from '#core/view/lists/reactiveSet';
import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import { reloadCurrentRemoval } from '#records/diary/currentJob';
import { remcost } from '#records/items/remcost';
import { isVoided } from '#records/items/voided';
import { updateJobTotals } from '#records/jobs/jobTotals';
import { current } from '#session/current';
import { createQueue } from '#values/queue';
import { isFurnitureOrPacking, type Line, type LineChange, lineColumns, modeOf } from './line';
import { inventorySettings, inventoryState } from './screen';
import { createPlaceFilter } from './selectedPlace';
import { createWriter, type LineWriter, readWholeLines } from './writer';

const inTurn = createQueue();
const all = signal<readonly Line[]>([]);
/** The job whose lines are held, by its row id: the office may give it another number meanwhile. */
let held: { job: number; columns: (keyof Remcost)[] } | undefined;

/** The lines that the list shows: those of the mode, in the chosen room and destination. */
const list = new DataSource<Line>();
/** The ticked ones among them, by row id. */
const ticks = new ReactiveSet<number>();
const ticked = computed(() => list.visibleRowsOf(ticks).map(({ tableID }) => tableID));

function listFilter(): (line: Line) => boolean {
  const { isAssetJob, mode } = inventoryState;
  const [isThere, hasVehicles] = [createPlaceFilter(), inventorySettings.hasVehicles()];
  const isOfKind = (line: Line) => isFurnitureOrPacking(line) || (hasVehicles && line.rctype === 'Vehicle');
  return (line) =>
    line.rcautocreate !== 'Y' &&
    (isAssetJob ? line.rctype === 'Object' : isOfKind(line) && modeOf(line) === mode && isThere(line));
}

function refilter(): void {
  batch(() => {
    list.set(all.peek().filter(listFilter()));
    // A line that has left the list, or was voided, is ticked no longer.
    if (ticks.size) ticks.retainOnly(list.rows.flatMap((line) => (isVoided(line) ? [] : line.tableID)));
  });
}

/** Takes in what is stored now for these row ids: the rows of those that are still there. */
function take(ids: readonly number[], stored: readonly Line[]): void {
  const [line] = stored;
  const touched = new Set(ids);
  batch(() => {
    all.value = [...all.peek().filter(({ tableID }) => !touched.has(tableID)), ...stored];
    // One line is what a thumb changes: the others are not sorted again for it.
    if (ids.length === 1 && line && !isVoided(line) && listFilter()(line)) list.upsert(line);
    else refilter();
  });
}

const keepTotals = async () => held && updateJobTotals(held.job).catch(remcost.err);

/** Runs work that reads in order to write, when all before it has ended. List, sums and job totals follow it. */
const write = <T>(work: (writer: LineWriter) => Promise<T>): Promise<T> =>
  inTurn(async () => {
    const touched = new Set<number>();
    try {
      return await work(createWriter(touched));
    } finally {
      if (touched.size && held) {
        const ids = [...touched];
        take(ids, await remcost.get([{ name: 'tableID', op: 'in', val: ids }], { fields: held.columns }));
        await keepTotals();
      }
    }
  });

async function load(): Promise<void> {
  if (!held || held.job !== current.removal.tableID) return;
  const conditions = [
    { name: 'rpidnumber', op: 'key', val: current.removal.rnumber },
    { name: 'rcinvent', op: 'eq', val: 'Y' },
  ] as const;
  const stored: Line[] = await database.q({ table: 'Remcost', conditions, fields: held.columns });
  batch(() => {
    all.value = stored;
    refilter();
  });
  await keepTotals();
}

/** The current job's inventory. Every write of the screen goes through here, in the order asked, and names its rows. */
export const lines = {
  list,
  ticks,
  refilter,
  write,

  /** What the user sees ticked: all that is done to several lines is done to these. */
  tickedIds: (): readonly number[] => ticked.value,

  /** Of both modes and every room, in no order. Read while drawing, they follow. */
  all: (): readonly Line[] => all.value,
  get: (id: number): Line | undefined => all.value.find(({ tableID }) => tableID === id),

  /** `more` names columns that the list is sorted by. */
  open(more: readonly (keyof Remcost)[] = []): Promise<void> {
    const job = current.removal.tableID;
    return inTurn(() => {
      held = { job, columns: [...new Set([...lineColumns, ...more])] };
      return load();
    });
  },

  /** After somebody else has written: a sync, or a window with its own save. Ticks and selection stay. */
  reload: (): Promise<void> => inTurn(load),

  /** Taps that still wait for their turn are stored first. The next page finds the job with its new totals. */
  close: (): Promise<void> =>
    inTurn(async () => {
      const isCurrent = held?.job === current.removal.tableID;
      held = undefined;
      batch(() => {
        all.value = [];
        list.clear();
        ticks.clear();
      });
      if (isCurrent) await reloadCurrentRemoval();
    }),

  /** The whole row, as it is after all writes that were asked for. */
  read: (id: number): Promise<Remcost | undefined> => inTurn(async () => (await readWholeLines([id]))[0]),

  save: (changes: LineChange | readonly LineChange[]): Promise<void> => write(({ save }) => save([changes].flat())),

  /** Changes lines by what they hold when their turn comes, all or none. No answer leaves a line alone. */
  change: (ids: number | readonly number[], changed: (stored: Remcost) => Partial<LineChange> | undefined) =>
    write(async ({ read, save }) => {
      const changes = (await read([ids].flat())).flatMap((stored) => {
        const change = changed(stored);
        return change ? [{ ...change, tableID: stored.tableID }] : [];
      });
      await save(changes);
    }),

  remove: (ids: readonly number[]): Promise<void> => write(async ({ del }) => void (await Promise.all(ids.map(del)))),
};
