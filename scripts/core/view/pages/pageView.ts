import { effect } from '@preact/signals-core';
import { html, nothing, render } from 'lit';
import { translate } from '#session/language/translation';
import { button } from '../controls/commands';
import { attempt } from '../dialogs/attempt';
import type { Page } from './page';

export interface PageView {
  show(needsJobPicker: () => boolean): void;
  hide(): void;
  restoreScroll?(): void;
  remove(): void;
}

/** Replaces the content of a page that needs a job, until the user has chosen one. */
const jobPicker = (findJob: () => unknown) => html`
  <section class="card noJob">
    <p class="empty">${translate('This page belongs to a job. Please choose the job first.')}</p>
    ${button({ text: 'Find a job', icon: 'search', primary: true, run: findJob })}
  </section>`;

function createPageElement(name: string, { fillsScreen }: Page): HTMLElement {
  const element = document.createElement('div');
  element.id = `${name}View`;
  element.className = fillsScreen ? 'page fills' : 'page';
  element.tabIndex = 0;
  element.setAttribute('role', 'region');
  element.setAttribute('aria-labelledby', 'navBarTitle');
  element.hidden = true;
  return element;
}

export const pageViewFactory =
  (frame: HTMLElement, findJob: () => unknown) =>
  (name: string, page: Page): PageView => {
    const element = frame.appendChild(createPageElement(name, page));
    let stopDrawing = () => {};
    let scrollPosition = 0;
    return {
      show(needsJobPicker) {
        element.hidden = false;
        // Scrolling and focusing make the browser calculate the layout. This takes no time while the page is empty.
        element.scrollTop = 0;
        // Otherwise, the keyboard and the screen reader would go on from a button of the page before.
        element.focus({ preventScroll: true });
        const draw = () => render(needsJobPicker() ? jobPicker(findJob) : page.markup(), element);
        stopDrawing = effect(() => void attempt(name, draw));
      },
      hide() {
        stopDrawing();
        scrollPosition = element.scrollTop;
        element.hidden = true;
        render(nothing, element);
      },
      restoreScroll() {
        element.scrollTop = scrollPosition;
      },
      remove: () => element.remove(),
    };
  };
