import { signal } from '@preact/signals-core';
import { html, type TemplateResult } from 'lit';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import { spinner } from './spinner';

export interface ModalButton {
  text: string;
  click(event: Event): unknown;
  /** It can't be undone: it warns by its colour and is never the filled one. */
  danger?: boolean;
  disabled?: boolean;
}

export interface ModalView {
  title: string;
  content: TemplateResult;
  /** From left to right; the last one is the most likely next step. Without any there is "Close". */
  buttons?: ModalButton[];
}

export interface Modal {
  /** Drawn again whenever a signal that it reads changes; what the user has typed stays. */
  draw(): ModalView;
  /** Runs when it comes to lie on top: opened, or free again because the one above it has closed. */
  shown?(): void;
  closed?(): void;
}

interface Open {
  id: string;
  /** Out of sight as long as another one lies above it. */
  aside: boolean;
}

/** What a tap on a button with `data-id` brings along. */
type Tap = Pick<Event, 'currentTarget' | 'preventDefault'>;

const known = new Map<string, Modal>();
const stack = signal<Open[]>([]);
let told: string | undefined;
let held = false;
let pending: { id: string; answer(result: unknown): void } | undefined;

/** Modals are named as in the page's markup, "#editItem". */
const plain = (id: string) => id.replace(/^#/, '');
const idOf = (tap?: Tap) => (tap?.currentTarget as HTMLElement | undefined)?.dataset.id;
const top = () => stack.value.at(-1)?.id;

function find(id: string): Modal {
  const modal = known.get(id);
  if (!modal) throw new Error(`No modal is called "${id}"`);
  return modal;
}

/** Tells the modal that lies on top now, unless it knows. */
function tellTop(): void {
  const now = top();
  if (now === told) return;
  told = now;
  if (now) find(now).shown?.();
}

function show(id: string): void {
  find(id);
  held = false;
  stack.value = [...stack.value.filter((open) => open.id !== id), { id, aside: false }];
  tellTop();
}

function hide(id: string): void {
  if (!stack.value.some((open) => open.id === id)) return;
  stack.value = stack.value.filter((open) => open.id !== id);
  find(id).closed?.();
  tellTop();
}

/** A fault in one modal must not take the dialogs with it that are drawn beside it. */
function drawSafely(id: string): ModalView {
  try {
    return find(id).draw();
  } catch (error) {
    events.emit('failure', { label: id, error });
    return {
      title: 'Error',
      content: html`${translate('This window could not be shown. Please close it and try again.')}`,
    };
  }
}

/** The open modals from the bottom up, with what they show. Read inside an `effect`, they follow. */
export const openModals = () =>
  stack.value.map(({ id, aside }, position, { length }) => ({
    id,
    hidden: aside && position < length - 1,
    view: drawSafely(id),
  }));

/**
 * Forms and other windows over the page, in a true stack: the one opened last lies on top, and closing it leaves the
 * one beneath as it was, with its title and all that was typed.
 */
export const modals = {
  /** Makes a modal known; a page does it beside its markup. */
  define(id: string, draw: Modal['draw'], events: Omit<Modal, 'draw'> = {}): void {
    known.set(plain(id), { draw, ...events });
  },

  open: (id: string): void => show(plain(id)),

  /** Closes this modal, or the one on top, and ends the busy indicator. */
  close(id?: string): void {
    spinner.spin(false);
    const target = id ? plain(id) : top();
    if (target) hide(target);
  },

  /** The back button's way to close the one on top; `hold` forbids it until the next one opens. */
  back(): void {
    if (!held) modals.close();
  },

  hold(on: boolean): void {
    held = on;
  },

  /** Closes all of them: none may outlive its page. */
  closeAll(): void {
    while (top()) modals.close();
  },

  /** Read inside an `effect`, it follows. */
  isOpen: (): boolean => stack.value.length > 0,

  /** The id of the one on top. */
  current: top,

  /** For a button whose `data-id` names the modal. */
  openModal(tap?: Tap, id = idOf(tap)): void {
    if (id) show(plain(id));
  },

  closeModal(tap?: Tap, id = idOf(tap)): void {
    tap?.preventDefault();
    const target = id ? plain(id) : top();
    if (target) hide(target);
  },

  /** Takes a modal out of sight until those above it have closed. One that isn't open comes up then. */
  preserve(id: string, keepOpen = false): void {
    const own = { id: plain(id), aside: !keepOpen };
    find(own.id);
    stack.value = stack.value.some((open) => open.id === own.id)
      ? stack.value.map((open) => (open.id === own.id ? own : open))
      : [...stack.value.slice(0, -1), own, ...stack.value.slice(-1)];
  },

  /** Opens a modal in which the user picks something; `closeLookup` hands the result over. */
  openLookup(id: string, answer: (result: unknown) => void): void {
    modals.setLookup(id, answer);
    show(plain(id));
  },

  setLookup(id: string, answer: (result: unknown) => void): void {
    pending = { id: plain(id), answer };
  },

  closeLookup(result: unknown): void {
    const lookup = pending;
    pending = undefined;
    if (!lookup) return;
    hide(lookup.id);
    lookup.answer(result);
  },
};
