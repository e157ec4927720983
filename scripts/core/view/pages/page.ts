import type { TemplateResult } from 'lit';
import type { Visit } from './visit';

/** What stood behind the "?" of the page address, decoded. */
export type PageQuery = Readonly<Partial<Record<string, string>>>;

export interface PageEvent {
  params: PageQuery;
  visit: Visit;
  /** The user came by the back button. */
  isReturn: boolean;
}

/** The page events; a screen's module has those it needs, under these names. */
export interface PageHandlers {
  /** Once, when the page is built. The first `show` waits for it. */
  init?(event: PageEvent): unknown;
  /** At every visit, under the busy indicator: it awaits what the device holds, never the office. */
  show?(event: PageEvent): unknown;
  /** Runs to its end before the next page shows; a promise is not waited for. */
  beforeHide?(event: PageEvent): unknown;
  hide?(event: PageEvent): unknown;
  /** The user has logged out, or begins a new day: nothing of the last one may stay in the module. The next visit builds the page anew. */
  reset?(): unknown;
}

/** A fact about a page; as a function it may depend on the address, and on signals. */
type Fact<T> = T | ((params: PageQuery) => T);

export interface PageOptions {
  /** The title of the menu entry that led here stands in its place, unless `forceTitle` says no. */
  title?: Fact<string>;
  forceTitle?: Fact<boolean>;
  /** The name of the office's help for this page, where that is not the name of its file. */
  help?: Fact<string>;
  /** Without a current job the page says what to do, and none of its handlers runs. */
  needsJob?: Fact<boolean>;
  /** Shows the page alone, without header, job banner and tabs: nobody is logged in yet. */
  isFrameless?: Fact<boolean>;
  /** The page does not scroll: it is a column of bars and of `.pane`s that do. */
  fillsScreen?: boolean;
}

export interface Page extends PageOptions {
  handlers: PageHandlers;
  markup(): TemplateResult;
}

/** A page of the app: the default export of views/<name>.ts. The markup follows the signals that it reads. */
export const page = (module: PageHandlers, options: PageOptions, markup: () => TemplateResult): Page => ({
  ...options,
  handlers: module,
  markup,
});

export const resolveOption = <T extends string | boolean>(
  fact: Fact<T> | undefined,
  params: PageQuery,
): T | undefined => (typeof fact === 'function' ? fact(params) : fact);
