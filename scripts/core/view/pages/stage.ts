import { effect } from '@preact/signals-core';
import { render } from 'lit';
import { ignoreSecondTap } from '../layers/tapGuard';
import type { Page } from './page';

/** A built page where the user sees it: drawn from its state as long as it shows. */
export interface PageView {
  element: HTMLElement;
  enter(): void;
  leave(): void;
  remove(): void;
}

/** Puts pages into the frame, one element each, and keeps them there, out of sight, for the next visit. */
export const pageStage =
  (frame: HTMLElement) =>
  (name: string, { markup }: Page): PageView => {
    const element = document.createElement('div');
    element.id = `${name}View`;
    element.className = 'page';
    element.tabIndex = -1;
    element.setAttribute('role', 'region');
    element.setAttribute('aria-labelledby', 'navBarTitle');
    element.hidden = true;
    frame.append(element);

    let stopDrawing = () => {};
    let scrolled = 0;
    return {
      element,
      enter() {
        stopDrawing = effect(() => void render(markup(), element));
        element.hidden = false;
        element.scrollTop = scrolled;
        // The keyboard and the screen reader go on from the new page, not from a button of the old one.
        element.focus({ preventScroll: true });
        ignoreSecondTap();
      },
      leave() {
        stopDrawing();
        scrolled = element.scrollTop;
        element.hidden = true;
      },
      remove: () => element.remove(),
    };
  };
