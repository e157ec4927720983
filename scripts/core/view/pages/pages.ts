import { current } from '#session/current';
import { events } from '#session/events';
import { trackLatest } from '#values/trackLatest';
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
    /** The user leaves the page of this name, which has had what it needs. */
    pageSeen: string;
    /** The old page has gone, the next one is about to show. */
    pageOpens: { name: string; isFrameless: boolean };
  }
}

interface BuiltPage extends PageView {
  name: string;
  page: Page;
  /** Settled when its `init` has come to its end. */
  ready?: Promise<void>;
  /** Thrown away: it leaves the frame as soon as another page shows. */
  released: boolean;
}

/** Files that are fetched when they are first needed, by their paths: what `import.meta.glob` gives. */
export type FileLoaders = Record<string, () => Promise<unknown>>;

const nameOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1).replace(/\.\w+$/, '');

/** The same files by their names, without folder and ending. */
const filesByName = <T>(table: FileLoaders): Map<string, () => Promise<T>> =>
  new Map(Object.entries(table).map(([path, load]) => [nameOf(path), load as () => Promise<T>]));

let files = new Map<string, () => Promise<{ default: Page }>>();
const built = new Map<string, BuiltPage>();
const startOpening = trackLatest();
let stage: (name: string, page: Page) => PageView;
let shown: { target: BuiltPage; event: PageEvent; lacksJob: boolean } | undefined;

/** A screen that fails must neither hold the user back nor take the next one with it. */
const run = (target: BuiltPage, name: keyof PageHandlers, event: PageEvent): Promise<void> =>
  attempt(`${target.name}.${name}`, () => target.page.handlers[name]?.(event));

function leave(): void {
  if (!shown) return;
  const { target, event, lacksJob } = shown;
  commitTyping();
  if (!lacksJob) {
    void run(target, 'beforeHide', event);
    events.emit('pageSeen', target.name);
  }
  target.hide();
  event.visit.end();
  if (!lacksJob) void run(target, 'hide', event);
  if (target.released) target.remove();
  shown = undefined;
}

function build(name: string, page: Page): BuiltPage {
  const view = { ...stage(name, page), name, page, released: false };
  built.set(name, view);
  return view;
}

/** Tells the frame what the page says of itself. */
function introduce({ page, name }: BuiltPage, { params, visit }: PageEvent): void {
  visit.addEffect(() => {
    shell.title =
      (!resolveOption(page.forceTitle, params) && params.settitle) || resolveOption(page.title, params) || '';
  });
  helpScreen.setPageHelp(resolveOption(page.help, params) || name);
}

async function show(target: BuiltPage, event: PageEvent): Promise<void> {
  const release = spinner.show();
  event.visit.onEnd(release);
  await run(target, 'show', event);
  release();
  if (event.isReturn && !event.visit.hasEnded) target.restoreScroll?.();
}

/** Answers whether the page showed: the user may have gone on while it was set up. */
async function enter(target: BuiltPage, event: PageEvent): Promise<boolean> {
  const needsJob = !!resolveOption(target.page.needsJob, event.params);
  const lacksJob = needsJob && !current.removal.rnumber;
  shown = { target, event, lacksJob };
  introduce(target, event);
  target.show(() => lacksJob || (needsJob && !current.removal.rnumber));
  if (lacksJob) return true;
  target.ready ??= run(target, 'init', event);
  await target.ready;
  if (event.visit.hasEnded) return false;
  void show(target, event);
  return true;
}

/** The pages of the app: found by name, built at the first visit, one on screen at a time. */
export const pages = {
  /** Takes the files in views/ and the place where they show. */
  start(views: FileLoaders, frame: (name: string, page: Page) => PageView): void {
    files = filesByName(views);
    stage = frame;
  },

  /**
   * Shows the page of this address, and answers whether it did: a name that no page has, or a later call that
   * overtakes this one, leaves the user where he is. `entering` runs when the old page has gone, before the new one's `show`.
   */
  async open(address: string, entering?: () => void, isReturn = false): Promise<boolean> {
    const { name, params } = parseAddress(address);
    const load = files.get(name);
    if (!load) {
      events.emit('failure', { label: 'page', error: new Error(`No page is called "${name}"`) });
      return false;
    }
    const isNewest = startOpening();
    const { default: page } = await load();
    await currentVisit().waitForPendingWork();
    if (!isNewest()) return false;
    leave();
    const visit = startVisit();
    helpScreen.clearRequest();
    entering?.();
    events.emit('pageOpens', { name, isFrameless: !!resolveOption(page.isFrameless, params) });
    return enter(built.get(name) ?? build(name, page), { params, visit, isReturn });
  },

  /** Whether a page answers to this address. */
  has: (address: string): boolean => files.has(parseAddress(address).name),

  /** Throws the built pages away; the one on screen stays to be seen until the next one shows. */
  release(): void {
    for (const target of built.values()) {
      void attempt(`${target.name}.reset`, () => target.page.handlers.reset?.());
      target.released = true;
      if (shown?.target !== target) target.remove();
    }
    built.clear();
  },
};

events.on('sessionReset', pages.release);
