import { current } from '#session/current';
import { events } from '#session/events';
import { newest } from '#values/newest';
import { commitTyping } from '../controls/typing';
import { attempt } from '../layers/attempt';
import { helpScreen } from '../layers/helpScreen';
import { spinner } from '../layers/spinner';
import { shell } from '../shell/shellState';
import { readAddress } from './address';
import { factOf, type Page, type PageEvent, type PageHandlers } from './page';
import type { PageView } from './stage';
import { currentVisit, startVisit } from './visit';

declare module '#session/events' {
  interface AppEvents {
    /** The user leaves the page of this name, which has had what it needs. */
    pageSeen: string;
    /** The old page has gone, the next one is about to show. */
    pageOpens: { name: string; bare: boolean };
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
export type FileTable = Record<string, () => Promise<unknown>>;

const nameOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1).replace(/\.\w+$/, '');

/** The same files by their names, without folder and ending. */
const filesByName = <T>(table: FileTable): Map<string, () => Promise<T>> =>
  new Map(Object.entries(table).map(([path, load]) => [nameOf(path), load as () => Promise<T>]));

let files = new Map<string, () => Promise<{ default: Page }>>();
const built = new Map<string, BuiltPage>();
const startOpening = newest();
let stage: (name: string, page: Page) => PageView;
let shown: { target: BuiltPage; event: PageEvent; lacksJob: boolean } | undefined;

/** A screen that fails must neither hold the user back nor take the next one with it. */
const run = (target: BuiltPage, name: keyof PageHandlers, event: PageEvent): Promise<void> =>
  attempt(`${target.name}.${name}`, () => target.page.module[name]?.(event));

function leave(): void {
  if (!shown) return;
  const { target, event, lacksJob } = shown;
  commitTyping();
  if (!lacksJob) {
    void run(target, 'beforeHide', event);
    events.emit('pageSeen', target.name);
  }
  target.leave();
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
  visit.follow(() => {
    shell.title = (!factOf(page.forceTitle, params) && params.settitle) || factOf(page.title, params) || '';
  });
  helpScreen.offer(factOf(page.help, params) || name);
}

async function show(target: BuiltPage, event: PageEvent): Promise<void> {
  const release = spinner.hold();
  event.visit.onEnd(release);
  await run(target, 'show', event);
  release();
  if (event.isReturn && !event.visit.isOver) target.scrollBack?.();
}

/** Answers whether the page showed: the user may have gone on while it was set up. */
async function enter(target: BuiltPage, event: PageEvent): Promise<boolean> {
  const needsJob = !!factOf(target.page.needsJob, event.params);
  const lacksJob = needsJob && !current.removal.rnumber;
  shown = { target, event, lacksJob };
  introduce(target, event);
  target.enter(() => lacksJob || (needsJob && !current.removal.rnumber));
  if (lacksJob) return true;
  target.ready ??= run(target, 'init', event);
  await target.ready;
  if (event.visit.isOver) return false;
  void show(target, event);
  return true;
}

/** The pages of the app: found by name, built at the first visit, one on screen at a time. */
export const pages = {
  /** Takes the files in views/ and the place where they show. */
  start(views: FileTable, frame: (name: string, page: Page) => PageView): void {
    files = filesByName(views);
    stage = frame;
  },

  /**
   * Shows the page of this address, and answers whether it did: a name that no page has, or a later call that
   * overtakes this one, leaves the user where he is. `entering` runs when the old page has gone, before the new one's `show`.
   */
  async open(address: string, entering?: () => void, isReturn = false): Promise<boolean> {
    const { name, params } = readAddress(address);
    const load = files.get(name);
    if (!load) {
      events.emit('failure', { label: 'page', error: new Error(`No page is called "${name}"`) });
      return false;
    }
    const isNewest = startOpening();
    const { default: page } = await load();
    await currentVisit().finished();
    if (!isNewest()) return false;
    leave();
    const visit = startVisit();
    helpScreen.forget();
    entering?.();
    events.emit('pageOpens', { name, bare: !!factOf(page.bare, params) });
    return enter(built.get(name) ?? build(name, page), { params, visit, isReturn });
  },

  /** Whether a page answers to this address. */
  has: (address: string): boolean => files.has(readAddress(address).name),

  /** Throws the built pages away; the one on screen stays to be seen until the next one shows. */
  release(): void {
    for (const target of built.values()) {
      void attempt(`${target.name}.reset`, () => target.page.module.reset?.());
      target.released = true;
      if (shown?.target !== target) target.remove();
    }
    built.clear();
  },
};

events.on('sessionReset', pages.release);
