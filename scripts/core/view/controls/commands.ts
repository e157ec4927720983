import { html, nothing, type TemplateResult } from 'lit';
import { ifDefined } from 'lit/directives/if-defined.js';
import { ref } from 'lit/directives/ref.js';
import { translate } from '#session/language/translation';
import { attempt } from '../dialogs/attempt';
import { openedModals } from '../dialogs/openedModals';
import { icon } from './icons';
import { commitTyping } from './typing';

/** With a function, the command follows the state of its page. */
type Live<T> = T | (() => T);

export interface Command {
  text: Live<string>;
  /** A second line in the button, such as the current value of what it changes. */
  caption?: Live<string>;
  icon?: Live<string>;
  /** A screen reader reads out the text. */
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

const runningTaps = new WeakMap<EventTarget, string>();

/**
 * Ignores a second tap while the command is still running, unless the first tap has opened a dialog that the user has
 * closed since, or the page has reused the HTML element for another command.
 */
async function runOnTap(buttonElement: EventTarget, { text, allowsDoubleTap, run }: Command): Promise<void> {
  const label = resolveValue(text);
  const tapId = `${label} ${openedModals.count}`;
  const isStillRunning = runningTaps.get(buttonElement) === tapId;
  if (isStillRunning && !allowsDoubleTap) return;
  runningTaps.set(buttonElement, tapId);
  // The command may need the text that the user is still typing.
  commitTyping();
  await attempt(label, run);
  if (runningTaps.get(buttonElement) === tapId) runningTaps.delete(buttonElement);
}

/** Translates the texts. */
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
      @click=${({ currentTarget }: Event) => runOnTap(currentTarget as EventTarget, command)}>
      ${iconName ? icon(iconName) : nothing}
      ${iconOnly ? nothing : html`<span>${text} ${caption ? html`<small>${translate(caption)}</small>` : nothing}</span>`}
      ${badge ? html`<b class="badge">${badge}</b>` : nothing}
    </button>`;
}

/** In pixels, as in the style sheet. */
const ARROW_WIDTH = 32;

/**
 * The style sheet draws an arrow at each end where more buttons are hidden. So a tap on an arrow is a click on the
 * toolbar itself.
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

function updateArrows(bar: Element): void {
  bar.toggleAttribute('data-before', bar.scrollLeft > 1);
  bar.toggleAttribute('data-after', bar.scrollWidth - bar.clientWidth - bar.scrollLeft > 1);
}

let resizeObserver: ResizeObserver | undefined;

function watchToolbar(bar: Element | undefined, primaryText: string): void {
  if (!(bar instanceof HTMLElement)) return;
  // If the page now suggests another step, scroll to the beginning, where the button for this step is.
  if (bar.dataset.next !== primaryText) bar.scrollLeft = 0;
  bar.dataset.next = primaryText;
  resizeObserver ??= new ResizeObserver((entries) => {
    for (const { target } of entries) updateArrows(target);
  });
  // Observing the toolbar again updates its arrows now. A change of the buttons alone doesn't trigger the observer,
  // because the toolbar keeps its size.
  resizeObserver.unobserve(bar);
  resizeObserver.observe(bar);
  bar.onscroll = () => updateArrows(bar);
}

/**
 * Put this into the tag of a toolbar, together with `scrollToolbar`. `primaryText` is the text of its `primary` button.
 */
export const showScrollArrows = (primaryText = '') => ref((bar) => watchToolbar(bar, primaryText));

const buttonRow = (className: string, commands: readonly Command[]) => {
  const visible = visibleCommands(commands);
  const primaryCommand = visible.find(({ primary }) => primary);
  return html`<div class=${className} role="group" ?hidden=${!visible.length} @click=${scrollToolbar} ${showScrollArrows(resolveValue(primaryCommand?.text))}>
    ${visible.map((command) => button(command))}</div>`;
};

export const toolbar = (commands: readonly Command[]): TemplateResult => buttonRow('toolbar', commands);

/** Joined buttons of which one is `pressed`, such as the views of a page or the answers to a question. */
export const buttonGroup = (commands: readonly Command[]): TemplateResult => buttonRow('group', commands);
