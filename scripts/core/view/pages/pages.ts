import { current } from '#session/current';
import { events } from '#session/events';
import { trackLatestCall } from '#values/trackLatest';
import { commitTyping } from '../controls/typing';
import { attempt } from '../dialogs/attempt';
import { helpScreen } from '../dialogs/helpScreen';
import { spinner } from '../dialogs/spinner';
import { shell } from '../shell/shellState';
import { parseAddress } from './address';
import { type Page, type PageEvent, type PageHandlers, resolveOption } from './page';
import type { PageView } from './pageView';
import { currentVisit, startVisit } from './visit';

declare module '#session/events' {
  interface AppEvents {
    /** The user leaves the page with this name. Not sent if the page was only a job picker. */
    pageSeen: string;
    /** The old page has closed, and the next one is about to be shown. */
    pageOpens: { name: string; isFrameless: boolean };
  }
}

interface BuiltPage extends PageView {
  name: string;
  definition: Page;
  /** Resolves when the page's `init` has finished. */
  ready?: Promise<void>;
  /** Whether the page was reset for another user or day while it was open. It is removed when the user leaves it. */
  isOutdated: boolean;
}

/** Loads files when they are first needed. The keys are their paths, as `import.meta.glob` returns them. */
export type FileLoaders = Record<string, () => Promise<unknown>>;

/** Returns the name of a file: "jobs" for "./views/jobs.ts". */
const nameOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1).replace(/\.\w+$/, '');

/** Returns the loaders of pages by the names of the pages. */
const loadersByName = <T>(loaders: FileLoaders): Map<string, () => Promise<T>> =>
  new Map(Object.entries(loaders).map(([path, load]) => [nameOf(path), load as () => Promise<T>]));

let pageLoaders = new Map<string, () => Promise<{ default: Page }>>();
const builtPages = new Map<string, BuiltPage>();
const startOpening = trackLatestCall();
let createView: (name: string, page: Page) => PageView;
/**
 * The page on the screen. If it needs a job and none was selected when it was opened, it is only a job picker: a
 * message with a button that opens the search for a job.
 */
let pageOnScreen: { page: BuiltPage; event: PageEvent; isOnlyJobPicker: boolean } | undefined;

/** Runs a handler of a page. If it fails, the user is told, but can still leave the page and open the next one. */
const runHandler = ({ name, definition }: BuiltPage, handler: keyof PageHandlers, event: PageEvent): Promise<void> =>
  attempt(`${name}.${handler}`, () => definition.handlers[handler]?.(event));

/** Closes the page on the screen, after saving the text that the user is typing. */
function leavePage(): void {
  if (!pageOnScreen) return;
  const { page, event, isOnlyJobPicker } = pageOnScreen;
  commitTyping();
  // If the page was only a job picker, its `show` hasn't run, so its other handlers don't run either.
  if (!isOnlyJobPicker) {
    void runHandler(page, 'beforeHide', event);
    events.emit('pageSeen', page.name);
  }
  page.hide();
  event.visit.end();
  if (!isOnlyJobPicker) void runHandler(page, 'hide', event);
  if (page.isOutdated) page.remove();
  pageOnScreen = undefined;
}

/** Creates the view of a page at its first visit. Later visits use the same view again. */
function buildPage(name: string, page: Page): BuiltPage {
  const builtPage = { ...createView(name, page), name, definition: page, isOutdated: false };
  builtPages.set(name, builtPage);
  return builtPage;
}

/** Shows the page's title in the header, and prepares its help. */
function showTitleAndHelp({ name, definition }: BuiltPage, { params, visit }: PageEvent): void {
  visit.addEffect(() => {
    const menuTitle = !resolveOption(definition.forceTitle, params) && params.settitle;
    shell.title = menuTitle || resolveOption(definition.title, params) || '';
  });
  helpScreen.setPageHelp(resolveOption(definition.help, params) || name);
}

/**
 * Runs the `show` handler of a page, with the busy indicator on. If the user has come back to the page, then scrolls to
 * where it was when they left.
 */
async function runShow(page: BuiltPage, event: PageEvent): Promise<void> {
  const hideSpinner = spinner.show();
  event.visit.onEnd(hideSpinner);
  await runHandler(page, 'show', event);
  hideSpinner();
  if (event.isReturn && !event.visit.hasEnded) page.restoreScroll?.();
}

/**
 * Puts a page on the screen. If the page needs a job and none is selected, shows a job picker instead of its content.
 * Returns false if the user has opened another page while this one was being set up.
 */
async function enterPage(page: BuiltPage, event: PageEvent): Promise<boolean> {
  const needsJob = !!resolveOption(page.definition.needsJob, event.params);
  const isJobMissing = () => needsJob && !current.removal.rnumber;
  const isOnlyJobPicker = isJobMissing();
  pageOnScreen = { page, event, isOnlyJobPicker };
  showTitleAndHelp(page, event);
  page.show(() => isOnlyJobPicker || isJobMissing());
  if (isOnlyJobPicker) return true;
  // `init` only runs at the first visit. Later visits await the same promise.
  page.ready ??= runHandler(page, 'init', event);
  await page.ready;
  if (event.visit.hasEnded) return false;
  void runShow(page, event);
  return true;
}

/** The pages of the app. Each page is built at its first visit. Only one page at a time is on the screen. */
export const pages = {
  /**
   * Sets the files of the pages, and the function that creates the view of a page. Runs once, before the first page.
   */
  start(views: FileLoaders, createPageView: (name: string, page: Page) => PageView): void {
    pageLoaders = loadersByName(views);
    createView = createPageView;
  },

  /**
   * Opens the page with this address. Returns false, and leaves the user where they are, if there is no such page or if
   * another page was requested in the meantime. `onEnter` runs after the old page has closed, and before the `show` of
   * the new page.
   */
  async open(address: string, onEnter?: () => void, isReturn = false): Promise<boolean> {
    const { name, params } = parseAddress(address);
    const loadPage = pageLoaders.get(name);
    if (!loadPage) {
      events.emit('failure', { label: 'page', error: new Error(`No page is called "${name}"`) });
      return false;
    }
    const isLatest = startOpening();
    const { default: page } = await loadPage();
    await currentVisit().waitForPendingWork();
    if (!isLatest()) return false;
    leavePage();
    const visit = startVisit();
    helpScreen.clearRequest();
    onEnter?.();
    events.emit('pageOpens', { name, isFrameless: !!resolveOption(page.isFrameless, params) });
    return enterPage(builtPages.get(name) ?? buildPage(name, page), { params, visit, isReturn });
  },

  /** Whether there is a page with this address. */
  has: (address: string): boolean => pageLoaders.has(parseAddress(address).name),

  /**
   * Resets all pages for another user or day, so that they are built again at the next visit. The page on the screen
   * stays visible until the next page opens.
   */
  evictAll(): void {
    for (const page of builtPages.values()) {
      void attempt(`${page.name}.reset`, () => page.definition.handlers.reset?.());
      page.isOutdated = true;
      if (pageOnScreen?.page !== page) page.remove();
    }
    builtPages.clear();
  },
};

events.on('sessionReset', pages.evictAll);
