import type { TemplateResult } from 'lit';
import type { PageVisit } from './visit';

/** The decoded query of an address: `{ menu: 'Daily' }` for "menu.html?menu=Daily". */
export type PageQuery = Readonly<Partial<Record<string, string>>>;

export interface PageEvent {
  params: PageQuery;
  visit: PageVisit;
  /** Whether the user came with the back button. */
  isReturn: boolean;
}

export interface PageHandlers {
  /** Runs once, when the page is built. The first `show` waits until it has finished. */
  init?(event: PageEvent): unknown;
  /**
   * Runs at every visit, with the busy indicator on. Only wait for data from the device here, never for the server,
   * because a request could take minutes.
   */
  show?(event: PageEvent): unknown;
  /** Runs before the next page shows, which doesn't wait for a promise. */
  beforeHide?(event: PageEvent): unknown;
  hide?(event: PageEvent): unknown;
  /**
   * Runs when the user logs out or a new day begins. Remove everything of the last user or day from the module's state.
   * The next visit builds the page again.
   */
  reset?(): unknown;
}

/** The function may also read signals. */
type PageOption<T> = T | ((params: PageQuery) => T);

export interface PageOptions {
  /** If the user came from a menu, the title of the menu entry is shown instead, unless `forceTitle`. */
  title?: PageOption<string>;
  forceTitle?: PageOption<boolean>;
  /** The name of the office's help text. By default, this is the name of the page's file. */
  help?: PageOption<string>;
  /** Without a current job, the page is only a job picker, and none of its handlers runs, except for `reset`. */
  needsJob?: PageOption<boolean>;
  /** Shows the page without header, job banner and tabs, because nobody is logged in yet. */
  isFrameless?: PageOption<boolean>;
  /** The page itself doesn't scroll. It is a column of bars and of `.pane` elements, which scroll. */
  fillsScreen?: boolean;
}

export interface Page extends PageOptions {
  handlers: PageHandlers;
  markup(): TemplateResult;
}

/** The default export of `views/<name>.ts`. The page is drawn again when a signal changes that its markup reads. */
export const page = (handlers: PageHandlers, options: PageOptions, markup: () => TemplateResult): Page => ({
  ...options,
  handlers,
  markup,
});

export const resolveOption = <T extends string | boolean>(
  option: PageOption<T> | undefined,
  params: PageQuery,
): T | undefined => (typeof option === 'function' ? option(params) : option);
