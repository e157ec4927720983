import { bb } from '#session/bb';
import { current } from '#session/current';
import { isInWorkflow } from '../workflow/workflowBar';

/** The shared values (`bb`) that say through which menu the user has come to a page. */
const menuKeys = ['parentmenu', 'parentmenucode', 'submenu', 'WorkflowType', 'MenuMode'] as const;

/**
 * The keys of the shared values (`bb`) that say what a page shows, such as which report. The addresses of these pages
 * don't say it. The next page of the same kind overwrites the values, so each page in the history has a copy.
 */
const pageParameterKeys = [
  'ReportSettings',
  'isWarehouseCall',
  'object',
  'cnumber',
  'rcbarcode',
  'fileList',
  'custcon_tableid',
  'newsID',
  'helpID',
  'mapAddress',
  'mapGeolocation',
  'mapMulti',
] as const;

/** The state of the session when the user left a page. */
interface PageContext {
  jobNumber: string;
  /** The row id of the diary entry, or 0 without one. */
  entryId: number;
  restoreMenu(): void;
  isInWorkflow: boolean;
}

export interface VisitedPage {
  address: string;
  restorePageParameters(): void;
  /** Is undefined until the user leaves the page. */
  context?: PageContext;
}

/** The pages through which the back button leads, oldest first. The last one is the current page. */
let visitedPages: readonly VisitedPage[] = [];

/** The pages that the user has opened, for the back button. Remembers what each page has shown, such as the job. */
export const pageHistory = {
  pages: (): readonly VisitedPage[] => visitedPages,
  addresses: (): readonly string[] => visitedPages.map(({ address }) => address),
  /** Returns the address of the current page, or an empty text before the first page opens. */
  currentAddress: (): string => visitedPages.at(-1)?.address ?? '',

  /**
   * Adds the page that opens, with a copy of the shared values (`bb`) that say what it shows. If it is the current page
   * again, it isn't added twice, so that the back button leaves it.
   */
  add(address: string): void {
    const earlierPages = address === pageHistory.currentAddress() ? visitedPages.slice(0, -1) : visitedPages;
    visitedPages = [...earlierPages, { address, restorePageParameters: bb.copy(pageParameterKeys) }];
  },

  /** Changes the address of the current page, for example to remove "action=Add" after the user has added a job. */
  replaceAddress(address: string): void {
    const lastIndex = visitedPages.length - 1;
    visitedPages = visitedPages.map((page, index) => (index === lastIndex ? { ...page, address } : page));
  },

  /** Remembers the job, the diary entry and the menu of the current page. Is called when the user leaves the page. */
  saveContext(): void {
    const page = visitedPages.at(-1);
    if (!page) return;
    page.context = {
      jobNumber: current.removal.rnumber,
      entryId: current.diary.tableID,
      restoreMenu: bb.copy(menuKeys),
      isInWorkflow: isInWorkflow(),
    };
  },

  truncate(length: number): void {
    visitedPages = visitedPages.slice(0, length);
  },
};

/** The page of the day's work to which `restoreHistory` returns after the user has looked at something else. */
export const restorePoint = {
  /** Whether the user follows the tasks of the day. Then each page that opens becomes the restore point. */
  isAtDayWork: false,
  /** The length of the history at that page, or undefined if there is no restore point. */
  historyLength: undefined as number | undefined,
  address: '',
};

export function clearHistory(): void {
  pageHistory.truncate(0);
  restorePoint.historyLength = undefined;
}

/**
 * Starts or stops recording the restore point: the page of the day's work to which the user can return. After a stop,
 * the last recorded page stays the restore point.
 */
export function enableRecord(isAtDayWork: boolean): void {
  if (restorePoint.isAtDayWork) restorePoint.historyLength = pageHistory.addresses().length;
  restorePoint.isAtDayWork = isAtDayWork;
}
