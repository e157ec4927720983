import { effect } from '@preact/signals-core';
import { html, nothing, render } from 'lit';
import { translate } from '#session/language/translation';
import { button } from '../controls/commands';
import { attempt } from '../dialogs/attempt';
import type { Page } from './page';

/** A built page where the user sees it: drawn from its state as long as it shows. */
export interface PageView {
  show(lacksJob: () => boolean): void;
  hide(): void;
  /** To where it stood when it was left. */
  restoreScroll?(): void;
  remove(): void;
}

const noJob = (findJob: () => unknown) => html`
  <section class="card noJob">
    <p class="empty">${translate('This page belongs to a job. Please choose the job first.')}</p>
    ${button({ text: 'Find a job', icon: 'search', primary: true, run: findJob })}
  </section>`;

function createElement(name: string, { fillsScreen }: Page): HTMLElement {
  const element = document.createElement('div');
  element.id = `${name}View`;
  element.className = fillsScreen ? 'page fills' : 'page';
  element.tabIndex = 0;
  element.setAttribute('role', 'region');
  element.setAttribute('aria-labelledby', 'navBarTitle');
  element.hidden = true;
  return element;
}

/** Puts pages into the frame, one element each. A page that was left holds nothing: its markup comes from its state. */
export const pageViewFactory =
  (frame: HTMLElement, findJob: () => unknown) =>
  (name: string, page: Page): PageView => {
    const element = frame.appendChild(createElement(name, page));
    let stopDrawing = () => {};
    let scrolled = 0;
    return {
      show(lacksJob) {
        element.hidden = false;
        // Both make the browser lay the page out: now, while it is empty, that costs nothing.
        element.scrollTop = 0;
        // The keyboard and the screen reader go on from the new page, not from a button of the old one.
        element.focus({ preventScroll: true });
        stopDrawing = effect(
          () => void attempt(name, () => render(lacksJob() ? noJob(findJob) : page.markup(), element)),
        );
      },
      hide() {
        stopDrawing();
        scrolled = element.scrollTop;
        element.hidden = true;
        render(nothing, element);
      },
      restoreScroll() {
        element.scrollTop = scrolled;
      },
      remove: () => element.remove(),
    };
  };
