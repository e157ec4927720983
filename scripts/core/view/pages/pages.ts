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

/*
 * What happens when the user opens another page:
 *
 * 1. The old page waits for work that would otherwise be lost (`delayLeaving`). Then its `beforeHide` runs, its visit
 *    ends, and its `hide` runs.
 * 2. The new page is drawn. Its `init` runs if this is the first visit, and then its `show`.
 *
 * A page that needs a job, but was opened without one, is only a job picker: a button that opens the search for a job.
 */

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
  /** The page was reset for another user or day while it was open. So it is removed when the user leaves it. */
  isOutdated: boolean;
}

/** The keys are the paths of the files, as `import.meta.glob` returns them. */
export type FileLoaders = Record<string, () => Promise<unknown>>;

/** "./views/jobs.ts" becomes "jobs". */
const nameOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1).replace(/\.\w+$/, '');

const loadersByName = <T>(loaders: FileLoaders): Map<string, () => Promise<T>> =>
  new Map(Object.entries(loaders).map(([path, load]) => [nameOf(path), load as () => Promise<T>]));

let pageLoaders = new Map<string, () => Promise<{ default: Page }>>();
const builtPages = new Map<string, BuiltPage>();
const startOpening = trackLatestCall();
let createView: (name: string, page: Page) => PageView;
let pageOnScreen: { page: BuiltPage; event: PageEvent; isOnlyJobPicker: boolean } | undefined;

/** If the handler fails, the user is told, but can still leave the page and open the next one. */
const runHandler = ({ name, definition }: BuiltPage, handler: keyof PageHandlers, event: PageEvent): Promise<void> =>
  attempt(`${name}.${handler}`, () => definition.handlers[handler]?.(event));

function closePage(): void {
  if (!pageOnScreen) return;
  const { page, event, isOnlyJobPicker } = pageOnScreen;
  commitTyping();
  // The `show` of a job picker hasn't run, so the other handlers don't run either.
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

function buildPage(name: string, page: Page): BuiltPage {
  const builtPage = { ...createView(name, page), name, definition: page, isOutdated: false };
  builtPages.set(name, builtPage);
  return builtPage;
}

function showTitleAndHelp({ name, definition }: BuiltPage, { params, visit }: PageEvent): void {
  visit.addEffect(() => {
    const menuTitle = !resolveOption(definition.forceTitle, params) && params.settitle;
    shell.title = menuTitle || resolveOption(definition.title, params) || '';
  });
  helpScreen.setPageHelp(resolveOption(definition.help, params) || name);
}

async function runShow(page: BuiltPage, event: PageEvent): Promise<void> {
  const hideSpinner = spinner.show();
  event.visit.onEnd(hideSpinner);
  await runHandler(page, 'show', event);
  hideSpinner();
  if (event.isReturn && !event.visit.hasEnded) page.restoreScroll?.();
}

/** Returns false if the user has opened another page while this one was being set up. */
async function enterPage(page: BuiltPage, event: PageEvent): Promise<boolean> {
  const needsJob = !!resolveOption(page.definition.needsJob, event.params);
  const isJobMissing = () => needsJob && !current.removal.rnumber;
  const isOnlyJobPicker = isJobMissing();
  pageOnScreen = { page, event, isOnlyJobPicker };
  showTitleAndHelp(page, event);
  page.show(() => isOnlyJobPicker || isJobMissing());
  if (isOnlyJobPicker) return true;
  // Later visits await the same promise.
  page.ready ??= runHandler(page, 'init', event);
  await page.ready;
  if (event.visit.hasEnded) return false;
  void runShow(page, event);
  return true;
}

export const pages = {
  /** Call this once, before the first page opens. */
  start(views: FileLoaders, createPageView: (name: string, page: Page) => PageView): void {
    pageLoaders = loadersByName(views);
    createView = createPageView;
  },

  /**
   * Returns false if there is no such page, or if another page was requested in the meantime. `onEnter` runs after the
   * old page has closed, and before the new one is drawn.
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
    closePage();
    const visit = startVisit();
    helpScreen.clearRequest();
    onEnter?.();
    events.emit('pageOpens', { name, isFrameless: !!resolveOption(page.isFrameless, params) });
    return enterPage(builtPages.get(name) ?? buildPage(name, page), { params, visit, isReturn });
  },

  has: (address: string): boolean => pageLoaders.has(parseAddress(address).name),

  /**
   * For another user or day, all pages are built again at their next visit. The page on the screen stays visible until
   * the next page opens.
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
