import type { IconName } from '#core/view/controls/icons';
import { DataSource, type DataSourceOptions } from '#core/view/lists/dataSource';
import { database } from '#database/database';
import { getSetting } from '#session/codes';
import { createState } from '#session/current';
import { translate } from '#session/language/translation';
import { trackLatestCall } from '#values/trackLatest';
import { homeRows } from './homeRows';
import { homeTip } from './homeTip';

interface TileOptions<T extends object> {
  heading: string;
  icon: IconName;
  /** The number of the icon's colour in the palette. */
  colour: number;
  listId: string;
  emptyText: string;
  /** The page with all rows, which opens after a tap on the tile. */
  address?: string;
  readRows(): Promise<T[]>;
  /** Shows a text such as "Showing 4 of 7 records" if there isn't room for all rows. */
  showsCount?: boolean;
  /** By default, the setting of the tile contains the limit. */
  limit?: number;
  sort?: DataSourceOptions<T>['sort'];
  /** Whether the tile is shown with this value of its setting. By default, it is, unless the value is "Disabled". */
  isOn?(setting: string): boolean;
}

/** An invalid number means no rows. */
const parseRowLimit = (setting: string): number => (setting ? Math.trunc(Number(setting)) || 0 : 4);

export class HomeTile<T extends object> {
  readonly rows: DataSource<T>;
  readonly state = createState({ isShown: false, isEmpty: false, count: '' });
  readonly #startLoad = trackLatestCall();

  constructor(
    /** The name of the tile in its setting, such as "HomeInbox", and in the IDs of its elements. */
    readonly name: string,
    readonly options: TileOptions<T>,
  ) {
    this.rows = new DataSource<T>({ sort: options.sort });
  }

  /**
   * The previous rows stay visible until the new ones are read, so that the user doesn't tap on something else by
   * mistake.
   */
  async load(): Promise<void> {
    const isNewest = this.#startLoad();
    const { value: setting } = getSetting(`Home${this.name}`);
    const isOn = this.options.isOn?.(setting) ?? setting !== 'Disabled';
    // With "None", only the heading of the tile is visible.
    const hasRows = isOn && setting !== 'None';
    if (isOn) this.state.isShown = true;
    if (!hasRows) {
      this.clear();
      return;
    }
    try {
      const rows = await this.options.readRows();
      if (isNewest()) this.#showRows(rows, this.options.limit ?? parseRowLimit(setting));
    } catch (error) {
      database.err(this.options.heading)(error);
    }
  }

  #showRows(rows: T[], limit: number): void {
    const needsCount = this.options.showsCount && rows.length > limit;
    this.state.count = needsCount ? translate('Showing %1 of %2 records', [limit, rows.length]) : '';
    this.state.isEmpty = !rows.length;
    this.rows.set(rows.slice(0, Math.max(limit, 0)));
  }

  clear(): void {
    this.#startLoad(); // so that a load that is still running doesn't show its rows
    Object.assign(this.state, { isEmpty: false, count: '' });
    this.rows.clear();
  }

  /** Also hides the tile, because the next user may have other ones. */
  reset(): void {
    this.clear();
    this.state.isShown = false;
  }
}

const SCHEDULE_ADDRESS = 'diarySearch.html?search=0';

/** In the order of the page. */
export const homeTiles = {
  tasks: new HomeTile('Tasks', {
    heading: "Today's Schedule",
    icon: 'diary',
    colour: 24,
    listId: 'homeDiary',
    emptyText: 'No Tasks or Appointments for Today',
    address: SCHEDULE_ADDRESS,
    readRows: homeRows.readSchedule,
    showsCount: true,
  }),
  tasklist: new HomeTile('Tasklist', {
    heading: "Today's Tasks",
    icon: 'tasks',
    colour: 36,
    listId: 'homeTasklist',
    emptyText: 'No Tasks for Today',
    address: SCHEDULE_ADDRESS,
    readRows: homeRows.readTasks,
    showsCount: true,
    isOn: (setting) => !['', 'Disabled'].includes(setting),
  }),
  inbox: new HomeTile('Inbox', {
    heading: 'My Inbox',
    icon: 'chat',
    colour: 33,
    listId: 'homeInbox',
    emptyText: 'Inbox is Empty',
    address: 'messages.html?folder=inbox',
    readRows: homeRows.readInbox,
  }),
  news: new HomeTile('News', {
    heading: 'Current News',
    icon: 'bookmarks',
    colour: 34,
    listId: 'homeNews',
    emptyText: 'No News Available',
    address: 'news.html',
    readRows: homeRows.readNews,
  }),
  tips: new HomeTile('Tips', {
    heading: 'Tip of the Day',
    icon: 'help',
    colour: 35,
    listId: 'homeTips',
    emptyText: 'No Tips Available',
    address: 'help.html?type=HowTo',
    readRows: homeTip.get,
    limit: 1,
    isOn: (setting) => setting === 'Yes',
  }),
  events: new HomeTile('Events', {
    heading: 'Events & Notifications',
    icon: 'info',
    colour: 12,
    listId: 'homeEvents',
    emptyText: 'No Events Available',
    readRows: homeRows.readEvents,
    sort: [
      { by: 'edateiso', descending: true },
      { by: 'etime', descending: true },
    ],
  }),
};
