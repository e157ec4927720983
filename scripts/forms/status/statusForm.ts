import { map } from '#core/maps/map';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import type { Command } from '#core/view/controls/commands';
import { choose } from '#core/view/dialogs/actionSheet';
import { DataSource } from '#core/view/lists/dataSource';
import type { SortKey } from '#core/view/lists/sorting';
import type { PageEvent } from '#core/view/pages/page';
import { shell } from '#core/view/shell/shellState';
import type { Event } from '#database/rows';
import { code } from '#records/codes/code';
import { event } from '#records/messages/event';
import type { EventLevel } from '#records/messages/eventTable';
import { getSetting } from '#session/codes';
import { createState, current } from '#session/current';
import { type Period, statusPoints } from './statusPoints';

const KIND = 'Status Update';

const state = createState({ isJob: false, level: 'All', newestFirst: true });

const order = (descending: boolean): SortKey<Event>[] => [
  { by: 'edateiso', descending },
  { by: 'etime', descending },
  // Within one second, in the order of writing.
  { by: 'tableID', as: 'number', descending },
];

const loggedEvents = new DataSource<Event>({ sort: order(true), search: ['ebrief', 'edate'], pageSize: 20 });

function load(): Promise<void> {
  const whose = state.isJob ? event.wrapper(true) : { rep: current.user.ccode };
  return loggedEvents.load(event.get({ ...whose, level: state.level }));
}

async function setLevel(level?: string): Promise<void> {
  if (!level) return;
  state.level = level;
  await load();
}

async function addFinish(ccode: string): Promise<void> {
  const [update] = await code.getByCode(KIND, ccode);
  const isJob = state.isJob || (update?.cex === 'Job' && !!current.removal.rnumber);
  const level = (update?.cdefault || '1') as EventLevel;
  await event.add({ ...event.wrapper(isJob), brief: ccode, details: '', level });
  await load();
}

async function lookup(): Promise<void> {
  const picked = await globalLookup.pick({
    kind: KIND,
    line: 'cdesc',
    altline: 'ccode',
    result: 'ccode',
    action: true,
  });
  if (picked) await addFinish(picked.row.ccode);
}

function turnOrder(): void {
  state.newestFirst = !state.newestFirst;
  loggedEvents.setOptions({ sort: order(state.newestFirst) });
}

const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, run: lookup },
  {
    text: () => state.level,
    icon: 'status',
    run: async () => setLevel(await choose(['All', 'High', 'Medium', 'Low'])),
  },
  { text: 'Sort', icon: () => (state.newestFirst ? 'sortUp' : 'sortDown'), run: turnOrder },
];

export const statusForm = {
  loggedEvents,
  commands,

  // Offered by name; the app itself has no caller.
  /** Shows where the events of a period happened: all that were read, not only those on screen. */
  plot: (period: Period): void => map.loadMulti(statusPoints(loggedEvents.rows, period)),

  async show({ params, visit }: PageEvent): Promise<void> {
    state.isJob = params.isJob === 'true';
    state.level = getSetting('DefaultStatusLevel').value || 'All';
    if (!state.isJob) shell.drawerTitle = 'Home';
    await visit.loadAndFollowSync(load);
  },

  hide(): void {
    loggedEvents.clear();
    shell.drawerTitle = 'Menu';
  },
};
