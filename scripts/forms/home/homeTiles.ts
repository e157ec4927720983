import type { IconName } from '#core/view/controls/icons';
import { DataSource, type SourceOptions } from '#core/view/lists/dataSource';
import { database } from '#database/database';
import { getSetting } from '#session/codes';
import { createState } from '#session/current';
import { translate } from '#session/language/translation';
import { trackLatest } from '#values/trackLatest';
import { homeRows } from './homeRows';
import { homeTip } from './homeTip';

interface TileOptions<T extends object> {
  heading: string;
  icon: IconName;
  /** Number of the icon's colour in the office's palette. */
  colour: number;
  /** Its list on the page. */
  list: string;
  /** Why it is empty. */
  empty: string;
  /** The page that holds all the records. */
  address?: string;
  read(): Promise<T[]>;
  /** Says how many records there are when it shows only some of them. */
  isCounted?: boolean;
  /** Its number of rows where no setting gives one. */
  limit?: number;
  sort?: SourceOptions<T>['sort'];
  /** Whether this value of its setting switches it on; all but "Disabled" do where nothing else is said. */
  isOn?(setting: string): boolean;
}

/** A text that is no number asks for no rows; without a setting there are a few. */
const rowLimit = (setting: string): number => (setting ? Math.trunc(Number(setting)) || 0 : 4);

/** One tile of the home page: the first of its records, and what it says under them. */
export class HomeTile<T extends object> {
  readonly rows: DataSource<T>;
  readonly state = createState({ isShown: false, isEmpty: false, count: '' });
  readonly #startLoad = trackLatest();

  constructor(
    /** As in the names of its setting and its elements. */
    readonly name: string,
    readonly options: TileOptions<T>,
  ) {
    this.rows = new DataSource<T>({ sort: options.sort });
  }

  /** Reads its records. What it showed stays until they are here, so that nothing jumps under the finger. */
  async fill(): Promise<void> {
    const isNewest = this.#startLoad();
    const { value } = getSetting(`Home${this.name}`);
    const isOn = this.options.isOn?.(value) ?? value !== 'Disabled';
    if (isOn) this.state.isShown = true;
    if (!isOn || value === 'None') {
      this.clear();
      return;
    }
    try {
      const rows = await this.options.read();
      if (isNewest()) this.#show(rows, this.options.limit ?? rowLimit(value));
    } catch (error) {
      database.err(this.options.heading)(error);
    }
  }

  #show(rows: T[], limit: number): void {
    const isCut = this.options.isCounted && rows.length > limit;
    this.state.count = isCut ? translate('Showing %1 of %2 records', [limit, rows.length]) : '';
    this.state.isEmpty = !rows.length;
    this.rows.set(rows.slice(0, Math.max(limit, 0)));
  }

  clear(): void {
    this.#startLoad();
    Object.assign(this.state, { isEmpty: false, count: '' });
    this.rows.clear();
  }

  /** As before the first visit: the next user may have other tiles. */
  reset(): void {
    this.clear();
    this.state.isShown = false;
  }
}

const schedule = 'diarySearch.html?search=0';

/** In the order of the page. */
export const homeTiles = {
  tasks: new HomeTile('Tasks', {
    heading: "Today's Schedule",
    icon: 'diary',
    colour: 24,
    list: 'homeDiary',
    empty: 'No Tasks or Appointments for Today',
    address: schedule,
    read: homeRows.getSchedule,
    isCounted: true,
  }),
  tasklist: new HomeTile('Tasklist', {
    heading: "Today's Tasks",
    icon: 'tasks',
    colour: 36,
    list: 'homeTasklist',
    empty: 'No Tasks for Today',
    address: schedule,
    read: homeRows.getTasks,
    isCounted: true,
    isOn: (setting) => !['', 'Disabled'].includes(setting),
  }),
  inbox: new HomeTile('Inbox', {
    heading: 'My Inbox',
    icon: 'chat',
    colour: 33,
    list: 'homeInbox',
    empty: 'Inbox is Empty',
    address: 'messages.html?folder=inbox',
    read: homeRows.getInbox,
  }),
  news: new HomeTile('News', {
    heading: 'Current News',
    icon: 'bookmarks',
    colour: 34,
    list: 'homeNews',
    empty: 'No News Available',
    address: 'news.html',
    read: homeRows.getNews,
  }),
  tips: new HomeTile('Tips', {
    heading: 'Tip of the Day',
    icon: 'help',
    colour: 35,
    list: 'homeTips',
    empty: 'No Tips Available',
    address: 'help.html?type=HowTo',
    read: homeTip.get,
    limit: 1,
    isOn: (setting) => setting === 'Yes',
  }),
  events: new HomeTile('Events', {
    heading: 'Events & Notifications',
    icon: 'info',
    colour: 12,
    list: 'homeEvents',
    empty: 'No Events Available',
    read: homeRows.getEvents,
    sort: [
      { by: 'edateiso', descending: true },
      { by: 'etime', descending: true },
    ],
  }),
};
