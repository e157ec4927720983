import { bb } from '#session/bb';
import { current } from '#session/current';
import { isInWorkflow } from '../workflow/workflowBar';

/** These shared values (`bb`) say through which menu the user has come to a page. */
const menuKeys = ['parentmenu', 'parentmenucode', 'submenu', 'WorkflowType', 'MenuMode'] as const;

/**
 * These shared values say what a page shows, such as which report, because its address doesn't. The next page of the
 * same kind overwrites the values, so each page in the history has a copy. Add a value here if a new page reads it.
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
  /** The row ID, or 0 without a diary entry. */
  entryId: number;
  restoreMenu(): void;
  isInWorkflow: boolean;
}

export interface VisitedPage {
  address: string;
  restorePageParameters(): void;
  /** Undefined until the user leaves the page. */
  context?: PageContext;
}

/** The oldest page is the first, and the current one the last. */
let visitedPages: readonly VisitedPage[] = [];

export const pageHistory = {
  pages: (): readonly VisitedPage[] => visitedPages,
  addresses: (): readonly string[] => visitedPages.map(({ address }) => address),
  /** Empty before the first page opens. */
  currentAddress: (): string => visitedPages.at(-1)?.address ?? '',

  /** If the current page opens again, it isn't added twice, so that the back button leaves it. */
  add(address: string): void {
    const earlierPages = address === pageHistory.currentAddress() ? visitedPages.slice(0, -1) : visitedPages;
    visitedPages = [...earlierPages, { address, restorePageParameters: bb.copy(pageParameterKeys) }];
  },

  /** For example to remove "action=Add" after the user has added a job. */
  replaceAddress(address: string): void {
    const lastIndex = visitedPages.length - 1;
    visitedPages = visitedPages.map((page, index) => (index === lastIndex ? { ...page, address } : page));
  },

  /** Call this when the user leaves the page. */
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

/** The page to which `restoreHistory` returns. */
export const restorePoint = {
  /** Whether the user follows the tasks of the day. Then each page that opens becomes the restore point. */
  isAtDayWork: false,
  /** Undefined if there is no restore point. */
  historyLength: undefined as number | undefined,
  address: '',
};

export function clearHistory(): void {
  pageHistory.truncate(0);
  restorePoint.historyLength = undefined;
}

/** `restorePoint.isAtDayWork` explains the parameter. */
export function enableRecord(isAtDayWork: boolean): void {
  if (restorePoint.isAtDayWork) restorePoint.historyLength = pageHistory.addresses().length;
  restorePoint.isAtDayWork = isAtDayWork;
}
