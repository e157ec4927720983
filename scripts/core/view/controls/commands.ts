import { html, nothing, type TemplateResult } from 'lit';
import { ifDefined } from 'lit/directives/if-defined.js';
import { ref } from 'lit/directives/ref.js';
import { translate } from '#session/language/translation';
import { attempt } from '../dialogs/attempt';
import { openedModals } from '../dialogs/openedModals';
import { icon } from './icons';
import { commitTyping } from './typing';

/** A value, or a function that returns it, so that a command can depend on the state of its page. */
type Live<T> = T | (() => T);

/** Something that the user can do with a button. */
export interface Command {
  text: Live<string>;
  /** A second line in the button, such as the current value of what it changes. */
  caption?: Live<string>;
  icon?: Live<string>;
  /** Shows only the icon. A screen reader reads out the text. */
  iconOnly?: boolean;
  badge?: Live<string | number | undefined>;
  visible?: Live<boolean>;
  enabled?: Live<boolean>;
  /** Whether a switch is on, or which of several joined buttons is chosen. */
  pressed?: Live<boolean>;
  /** Fills the button, because it is the most likely next step. */
  primary?: boolean;
  /** Warns by a colour that the command can't be undone. Such a button is never filled. */
  danger?: boolean;
  /** Every tap counts. By default, a double tap is one tap, and taps are ignored while the command is still running. */
  allowsDoubleTap?: boolean;
  run(): unknown;
}

export const resolveValue = <T>(value: Live<T>): T => (typeof value === 'function' ? (value as () => T)() : value);

export const visibleCommands = <C extends Pick<Command, 'visible'>>(commands: readonly C[]): C[] =>
  commands.filter(({ visible = true }) => resolveValue(visible));

/** For each button whose command is running: the press that started it. */
const runningPresses = new WeakMap<EventTarget, string>();

/**
 * Runs the command of a button, unless it is still running from the tap before.
 *
 * It counts as the same press only if the button still has the same text, because the page may now use its element for
 * another command. And only if no dialog has been opened since: if the first tap has opened one and the user has closed
 * it, they may tap again, although the page is still loading the result.
 */
async function pressButton(element: EventTarget, { text, allowsDoubleTap, run }: Command): Promise<void> {
  const label = resolveValue(text);
  const press = `${label} ${openedModals.count}`;
  if (!allowsDoubleTap && runningPresses.get(element) === press) return;
  runningPresses.set(element, press);
  commitTyping();
  await attempt(label, run);
  if (runningPresses.get(element) === press) runningPresses.delete(element);
}

/** The button of a command. Its texts are translated here. */
export function button(command: Command, classNames = ''): TemplateResult | typeof nothing {
  const { visible = true, enabled = true, iconOnly, primary, danger } = command;
  if (!resolveValue(visible)) return nothing;
  const text = translate(resolveValue(command.text));
  const caption = resolveValue(command.caption);
  const iconName = resolveValue(command.icon);
  const badge = resolveValue(command.badge);
  const normalClass = primary ? '' : 'quiet';
  const className = danger ? 'danger' : normalClass;
  return html`
    <button type="button" class="command ${className} ${classNames}" aria-label=${iconOnly ? text : nothing}
      aria-pressed=${ifDefined(resolveValue(command.pressed))} ?disabled=${!resolveValue(enabled)} ?data-repeats=${command.allowsDoubleTap}
      @click=${({ currentTarget }: Event) => pressButton(currentTarget as EventTarget, command)}>
      ${iconName ? icon(iconName) : nothing}
      ${iconOnly ? nothing : html`<span>${text} ${caption ? html`<small>${translate(caption)}</small>` : nothing}</span>`}
      ${badge ? html`<b class="badge">${badge}</b>` : nothing}
    </button>`;
}

/** The width of an arrow at the end of a toolbar, in pixels. */
const ARROW_WIDTH = 32;

/**
 * Scrolls a toolbar when the user taps the arrow at its left or right end. The arrows are drawn by the style sheet, so
 * a tap on an arrow is a click on the toolbar itself.
 */
export function scrollToolbar({ target, currentTarget, clientX }: MouseEvent): void {
  if (target !== currentTarget) return;
  const toolbarElement = target as HTMLElement;
  const { left, right, width } = toolbarElement.getBoundingClientRect();
  const isRightArrow = clientX > right - ARROW_WIDTH;
  const isLeftArrow = clientX < left + ARROW_WIDTH;
  const direction = Number(isRightArrow) - Number(isLeftArrow);
  const behavior = matchMedia('(prefers-reduced-motion: reduce)').matches ? 'auto' : 'smooth';
  toolbarElement.scrollBy({ left: direction * width * 0.7, behavior });
}

/** Makes the style sheet draw an arrow at each end where the toolbar has more buttons than are visible. */
function updateArrows(bar: Element): void {
  bar.toggleAttribute('data-before', bar.scrollLeft > 1);
  bar.toggleAttribute('data-after', bar.scrollWidth - bar.clientWidth - bar.scrollLeft > 1);
}

let resizeObserver: ResizeObserver | undefined;

/** Keeps the arrows of a toolbar up to date. `primaryText` is the text of its filled button, which is the next step. */
function watchToolbar(bar: Element | undefined, primaryText: string): void {
  if (!(bar instanceof HTMLElement)) return;
  // If the page suggests another next step, scroll to its button, which is at the beginning.
  if (bar.dataset.next !== primaryText) bar.scrollLeft = 0;
  bar.dataset.next = primaryText;
  resizeObserver ??= new ResizeObserver((entries) => {
    for (const { target } of entries) updateArrows(target);
  });
  // Observing the toolbar again updates its arrows now. Its own size doesn't change when it gets other buttons.
  resizeObserver.unobserve(bar);
  resizeObserver.observe(bar);
  bar.onscroll = () => updateArrows(bar);
}

/** Put this into the tag of a toolbar, so that it shows arrows where it has more buttons. */
export const showScrollArrows = (primaryText = '') => ref((bar) => watchToolbar(bar, primaryText));

const buttonRow = (className: string, commands: readonly Command[]) => {
  const visible = visibleCommands(commands);
  const primaryCommand = visible.find(({ primary }) => primary);
  return html`<div class=${className} role="group" ?hidden=${!visible.length} @click=${scrollToolbar} ${showScrollArrows(resolveValue(primaryCommand?.text))}>
    ${visible.map((command) => button(command))}</div>`;
};

/**
 * The buttons of a page or of a selected row, side by side. If there are too many for the screen, the toolbar scrolls.
 */
export const toolbar = (commands: readonly Command[]): TemplateResult => buttonRow('toolbar', commands);

/** Joined buttons of which one is `pressed`, such as the views of a page or the answers to a question. */
export const buttonGroup = (commands: readonly Command[]): TemplateResult => buttonRow('group', commands);
