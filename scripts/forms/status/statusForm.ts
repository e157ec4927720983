import { map } from '#core/maps/map';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import type { Command } from '#core/view/controls/commands';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { DataSource } from '#core/view/lists/dataSource';
import type { SortKey } from '#core/view/lists/sorting';
import type { PageEvent } from '#core/view/pages/page';
import { shell } from '#core/view/shell/shellState';
import type { StoredEvent } from '#database/rows';
import { code } from '#records/codes/code';
import { event } from '#records/messages/event';
import type { EventLevel } from '#records/messages/eventTable';
import { getSetting } from '#session/codes';
import { createState, current } from '#session/current';
import { type Period, statusPoints } from './statusPoints';

/** The user can add these events, such as "On site". */
const EVENT_CODE_TYPE = 'Status Update';

const state = createState({ isForJob: false, level: 'All', newestFirst: true });

const createSorting = (descending: boolean): SortKey<StoredEvent>[] => [
  { by: 'edateiso', descending },
  { by: 'etime', descending },
  // Events of the same second are sorted in the order in which they were stored.
  { by: 'tableID', as: 'number', descending },
];

const loggedEvents = new DataSource<StoredEvent>({
  sort: createSorting(true),
  search: ['ebrief', 'edate'],
  pageSize: 20,
});

function load(): Promise<void> {
  const { isForJob, level } = state;
  const ownerFilter = isForJob ? event.wrapper(isForJob) : { rep: current.user.ccode };
  return loggedEvents.load(event.get({ ...ownerFilter, level }));
}

async function setLevel(level?: string): Promise<void> {
  if (!level) return;
  state.level = level;
  await load();
}

/**
 * Logs an event such as "On site". The reference data decides whether the event belongs to the current job, and how
 * important it is ("1" is high).
 */
async function addFinish(eventCode: string): Promise<void> {
  const [eventRow] = await code.getByCode(EVENT_CODE_TYPE, eventCode);
  const { cex: ownerKind, cdefault: defaultLevel } = eventRow ?? {};
  const hasCurrentJob = !!current.removal.rnumber;
  const belongsToJob = state.isForJob || (ownerKind === 'Job' && hasCurrentJob);
  const level = (defaultLevel || '1') as EventLevel;
  await event.add({ ...event.wrapper(belongsToJob), brief: eventCode, details: '', level });
  await load();
}

async function chooseEvent(): Promise<void> {
  const picked = await globalLookup.pick({
    kind: EVENT_CODE_TYPE,
    line: 'cdesc',
    altline: 'ccode',
    result: 'ccode',
    action: true,
  });
  if (picked) await addFinish(picked.row.ccode);
}

function reverseSorting(): void {
  state.newestFirst = !state.newestFirst;
  loggedEvents.setOptions({ sort: createSorting(state.newestFirst) });
}

const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, run: chooseEvent },
  {
    text: () => state.level,
    icon: 'status',
    run: async () => setLevel(await showActionSheet(['All', 'High', 'Medium', 'Low'])),
  },
  { text: 'Sort', icon: () => (state.newestFirst ? 'sortUp' : 'sortDown'), run: reverseSorting },
];

export const statusForm = {
  loggedEvents,
  commands,

  // The app doesn't use this function yet. Keep it and its name.
  plot: (period: Period): void => map.loadMulti(statusPoints(loggedEvents.rows, period)),

  async show({ params, visit }: PageEvent): Promise<void> {
    state.isForJob = params.isJob === 'true';
    state.level = getSetting('DefaultStatusLevel').value || 'All';
    if (!state.isForJob) shell.drawerTitle = 'Home';
    await visit.loadNowAndAfterSync(load);
  },

  hide(): void {
    loggedEvents.clear();
    shell.drawerTitle = 'Menu';
  },
};
