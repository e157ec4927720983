import { effect } from '@preact/signals-core';
import { render } from 'lit';
import { suppressEvent } from '../controls/touch';
import { shell } from '../shell/shellState';
import { allDialogs } from './dialogViews';
import { spinner } from './spinner';
import { startTapGuard } from './tapGuard';

/** What had the focus before a layer took it. */
const before = new WeakMap<Element, Element | null | undefined>();
let top: HTMLElement | undefined;

/** What had the focus may have gone with the answer, such as a deleted row: then the keyboard goes on from its page. */
function focus(element?: Element | null): void {
  const isThere = element?.isConnected && element !== document.body;
  const target = isThere ? element : (top?.querySelector('.sheet') ?? document.querySelector('.page:not([hidden])'));
  if (target instanceof HTMLElement) target.focus({ preventScroll: true });
}

/** Only the topmost layer can be used; the focus goes into a new one, and back when it closes. */
function settle(root: HTMLElement): void {
  const all = [...root.querySelectorAll<HTMLElement>('.layer')];
  const next = all.at(-1);
  if (next === top) return;
  const last = top;
  const origin = last && !last.isConnected ? before.get(last) : document.activeElement;
  top = next;
  const beneath = [...document.body.children, ...all] as HTMLElement[];
  for (const element of beneath) element.inert = next !== undefined && element !== next && element !== root;
  if (next && !before.has(next)) {
    before.set(next, origin);
    // Never a button: the Enter that ends a scanned barcode would press it.
    focus(next.querySelector('[data-focus]') ?? next.querySelector('.sheet'));
  } else focus(origin);
}

/**
 * The first window over a page costs a browser far more than all later ones. On a slow phone that would be felt in the
 * first menu or question, so the menu is opened and closed once, unseen, while the user reads what has just come up.
 */
export function warmUpDialogs(): void {
  // Who is typing already would lose the field.
  if (top || document.activeElement?.matches('input, textarea')) return;
  shell.drawerOpen = true;
  void document.body.offsetHeight;
  shell.drawerOpen = false;
}

/** What the busy indicator keeps from the finger, it keeps from the keyboard too. Who is typing may go on. */
function isHeldBack({ key, target }: KeyboardEvent): boolean {
  return (
    spinner.isSpinning() &&
    [' ', 'Enter'].includes(key) &&
    !(target as Element).closest('input, textarea, .message, .busy')
  );
}

/** The on-screen keyboard comes up after the tap on a field, and takes the room in which that field stood. */
function revealTyping(): void {
  const field = document.activeElement;
  if (top?.contains(field) && field?.matches('input, textarea')) field.scrollIntoView({ block: 'nearest' });
}

/** Draws dialogs, modals, the action sheet and the busy indicator over the page. Escape is the same as the back button. */
export function startDialogs(back: () => unknown): void {
  const root = document.createElement('div');
  root.id = 'layers';
  document.body.append(root);
  startTapGuard();
  addEventListener('resize', revealTyping);
  effect(() => {
    render(allDialogs(), root);
    settle(root);
  });
  addEventListener(
    'keydown',
    (event) => {
      if (event.key === 'Escape' && top) back();
      if (isHeldBack(event)) suppressEvent(event);
    },
    true,
  );
}
