import { events } from '#session/events';
import { newest } from '#values/newest';
import { readAddress } from './address';
import { type FileTable, filesByName } from './fileTable';
import type { Page, PageEvent, PageHandlers } from './page';
import type { PageView } from './stage';

declare module '#session/events' {
  interface AppEvents {
    /** Something failed that no screen answers for: it belongs into the log. */
    failure: { label: string; error: unknown };
    /** The old page has gone, the next one is about to show. */
    pageOpens: { name: string; bare: boolean };
  }
}

interface BuiltPage extends PageView {
  name: string;
  page: Page;
  /** Settled when its last `init` has come to its end. */
  ready?: Promise<void>;
  /** Thrown away: it leaves the frame as soon as another page shows. */
  released: boolean;
}

let files = new Map<string, () => Promise<{ default: Page }>>();
const built = new Map<string, BuiltPage>();
const startOpening = newest();
let stage: (name: string, page: Page) => PageView;
let shown: { target: BuiltPage; event: PageEvent } | undefined;

const fail = (label: string, error: unknown) => events.emit('failure', { label, error });

/** A screen that fails must neither hold the user back nor take the next one with it. */
async function run(target: BuiltPage, name: keyof PageHandlers, event: PageEvent): Promise<void> {
  try {
    await target.page.run(name, event);
  } catch (error) {
    fail(`${target.name}.${name}`, error);
  }
}

function leave(): void {
  if (!shown) return;
  const { target, event } = shown;
  void run(target, 'beforeHide', event);
  target.leave();
  void run(target, 'hide', event);
  if (target.released) target.remove();
  shown = undefined;
}

function build(name: string, page: Page): BuiltPage {
  const view = { ...stage(name, page), name, page, released: false };
  built.set(name, view);
  return view;
}

/** Answers whether the page showed: the user may have gone on while it was set up. */
async function enter(target: BuiltPage, params: PageEvent['params'], isNew: boolean): Promise<boolean> {
  const event = { params, view: target.element };
  shown = { target, event };
  target.enter();
  if (isNew || target.page.rebuild) target.ready = run(target, 'init', event);
  await target.ready;
  if (shown?.event !== event) return false;
  void run(target, 'show', event);
  void run(target, 'afterShow', event);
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
  async open(address: string, entering?: () => void): Promise<boolean> {
    const { name, params } = readAddress(address);
    const load = files.get(name);
    if (!load) {
      fail('page', new Error(`No page is called "${name}"`));
      return false;
    }
    const isNewest = startOpening();
    const { default: page } = await load();
    if (!isNewest()) return false;
    leave();
    entering?.();
    events.emit('pageOpens', { name, bare: page.bare });
    const known = built.get(name);
    return enter(known ?? build(name, page), params, !known);
  },

  /** Whether a page answers to this address. */
  has: (address: string): boolean => files.has(readAddress(address).name),

  /** Looks something up in the page on screen, and nowhere else. */
  find: <T extends HTMLElement>(selector: string): T | null => shown?.target.element.querySelector<T>(selector) ?? null,

  /** Throws the built pages away; the one on screen stays to be seen until the next one shows. */
  release(): void {
    for (const target of built.values()) {
      void run(target, 'reset', { params: {}, view: target.element });
      target.released = true;
      if (shown?.target !== target) target.remove();
    }
    built.clear();
  },
};

events.on('sessionReset', pages.release);
