import type { TemplateResult } from 'lit';

/** What stood behind the "?" of the page address, decoded. */
export type PageQuery = Readonly<Partial<Record<string, string>>>;

export interface PageEvent {
  params: PageQuery;
  /** The page's own element, which also scrolls: a screen looks things up in here. */
  view: HTMLElement;
}

/** The page events; a screen's module has those it needs, under these names. */
export interface PageHandlers {
  /** Once, when the page is built. The first `show` waits for it: its lists are tied to their rows by then. */
  init?(event: PageEvent): unknown;
  /** At every visit. It may finish late: see `newest`. */
  show?(event: PageEvent): unknown;
  afterShow?(event: PageEvent): unknown;
  /** Runs to its end before the next page shows; a promise is not waited for. */
  beforeHide?(event: PageEvent): unknown;
  hide?(event: PageEvent): unknown;
  /** The user has logged out: nothing of his may stay in the module. The next visit builds the page anew. */
  reset?(event: PageEvent): unknown;
}

export interface PageOptions extends PageHandlers {
  /** Set the page up anew at every visit: `init` runs before each `show`. */
  rebuild?: boolean;
  /** Show the page alone, without header, job banner and tabs: nobody is logged in yet. */
  bare?: boolean;
}

export interface Page {
  markup: () => TemplateResult;
  rebuild: boolean;
  bare: boolean;
  run(name: keyof PageHandlers, event: PageEvent): unknown;
}

/**
 * A page of the app: the default export of views/<name>.ts.
 * The markup is drawn again whenever a signal that it reads changes.
 * Handlers given in the options stand in place of the module's own.
 */
export function page(module: PageHandlers, markup: () => TemplateResult, options: PageOptions = {}): Page {
  const { rebuild = false, bare = false, ...own } = options;
  return {
    markup,
    rebuild,
    bare,
    run: (name, event) => (own[name] ? own[name](event) : module[name]?.(event)),
  };
}
