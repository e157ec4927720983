import type { PageEvent } from '#core/view/pages/page';
import { pages } from '#core/view/pages/pages';

let view: HTMLElement | undefined;
let viewName: string | undefined;

/** Takes a page back to its top; without an event, the page that was named so before. */
export function scrollToTop(event?: PageEvent, name?: string): void {
  if (event) view = event.view;
  else if (name !== viewName) view = undefined;
  if (!view) return;
  view.scrollTop = 0;
  viewName = name;
}

/** Takes a part of the page on screen back to its top. */
export function resetScroller(selector: string): void {
  pages.find(selector)?.scrollTo(0, 0);
}
