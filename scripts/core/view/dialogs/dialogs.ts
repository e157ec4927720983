import { effect } from '@preact/signals-core';
import { render } from 'lit';
import { suppressEvent } from '../controls/touch';
import { shell } from '../shell/shellState';
import { allDialogs } from './dialogViews';
import { spinner } from './spinner';
import { ignoreDoubleTaps } from './tapGuard';

/** A layer is a drawer, a dialog or a message over the page. */
const focusBeforeLayer = new WeakMap<Element, Element | null | undefined>();
let topLayer: HTMLElement | undefined;

/**
 * If the element no longer exists, such as a button of a deleted row, the topmost dialog or the page gets the focus, so
 * that the keyboard still works there.
 */
function moveFocus(element?: Element | null): void {
  const canHaveFocus = element?.isConnected && element !== document.body;
  const target = canHaveFocus
    ? element
    : (topLayer?.querySelector('.sheet') ?? document.querySelector('.page:not([hidden])'));
  if (target instanceof HTMLElement) target.focus({ preventScroll: true });
}

/**
 * Disables everything below the topmost layer. Moves the focus into a layer that opens, and back when the layer closes.
 */
function updateTopLayer(root: HTMLElement): void {
  const layers = [...root.querySelectorAll<HTMLElement>('.layer')];
  const newTopLayer = layers.at(-1);
  if (newTopLayer === topLayer) return;
  const oldTopLayer = topLayer;
  const hasClosed = oldTopLayer && !oldTopLayer.isConnected;
  const previousFocus = hasClosed ? focusBeforeLayer.get(oldTopLayer) : document.activeElement;
  topLayer = newTopLayer;
  const pageAndLayers = [...document.body.children, ...layers] as HTMLElement[];
  for (const element of pageAndLayers) {
    const isBelowTopLayer = newTopLayer !== undefined && element !== newTopLayer && element !== root;
    element.inert = isBelowTopLayer;
  }
  if (newTopLayer && !focusBeforeLayer.has(newTopLayer)) {
    focusBeforeLayer.set(newTopLayer, previousFocus);
    // Never focus a button, because the Enter at the end of a scanned barcode would press it.
    moveFocus(newTopLayer.querySelector('[data-focus]') ?? newTopLayer.querySelector('.sheet'));
  } else moveFocus(previousFocus);
}

/**
 * Opens and closes the menu once, too fast to be seen. Drawing the first dialog takes a browser far longer than drawing
 * later ones, and on a slow phone, the user would notice this delay.
 */
export function warmUpDialogs(): void {
  // Opening the menu would take the focus from a field in which the user is typing.
  if (topLayer || document.activeElement?.matches('input, textarea')) return;
  shell.isDrawerOpen = true;
  // Reading the height makes the browser calculate the layout now.
  void document.body.offsetHeight;
  shell.isDrawerOpen = false;
}

/** The busy indicator covers the buttons, but a key could still press them. */
function isBlockedBySpinner({ key, target }: KeyboardEvent): boolean {
  return (
    spinner.isSpinning() &&
    [' ', 'Enter'].includes(key) &&
    !(target as Element).closest('input, textarea, .message, .busy')
  );
}

/** The on-screen keyboard may have opened over the field. */
function scrollToFocusedField(): void {
  const field = document.activeElement;
  if (topLayer?.contains(field) && field?.matches('input, textarea')) field.scrollIntoView({ block: 'nearest' });
}

/** Call this once, when the app starts. While a layer is open, the Escape key calls `goBack`. */
export function createDialogLayer(goBack: () => unknown): void {
  const root = document.createElement('div');
  root.id = 'layers';
  document.body.append(root);
  ignoreDoubleTaps();
  addEventListener('resize', scrollToFocusedField);
  effect(() => {
    render(allDialogs(), root);
    updateTopLayer(root);
  });
  addEventListener(
    'keydown',
    (event) => {
      if (event.key === 'Escape' && topLayer) goBack();
      if (isBlockedBySpinner(event)) suppressEvent(event);
    },
    true,
  );
}
