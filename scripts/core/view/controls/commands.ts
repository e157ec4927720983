import { html, nothing, type TemplateResult } from 'lit';
import { ifDefined } from 'lit/directives/if-defined.js';
import { ref } from 'lit/directives/ref.js';
import { translate } from '#session/language/translation';
import { attempt } from '../dialogs/attempt';
import { openedModals } from '../dialogs/openedModals';
import { icon } from './icons';
import { commitTyping } from './typing';

/** A value, or the way to it: a table of commands is written once and follows its screen's state. */
type Live<T> = T | (() => T);

/** Something that the user can do. */
export interface Command {
  text: Live<string>;
  /** A second line, such as what the button stands for at the moment. */
  caption?: Live<string>;
  icon?: Live<string>;
  /** Shows the icon alone; the text is its name for a screen reader. */
  iconOnly?: boolean;
  badge?: Live<string | number | undefined>;
  visible?: Live<boolean>;
  enabled?: Live<boolean>;
  /** For a switch, or the chosen one of several. */
  pressed?: Live<boolean>;
  /** The most likely next step: the filled button. */
  primary?: boolean;
  /** It can't be undone: it warns by its colour and is never the filled one. */
  danger?: boolean;
  /** Every tap counts. Otherwise a double tap is one, and a tap is ignored while the one before is still carried out. */
  allowsDoubleTap?: boolean;
  run(): unknown;
}

export const resolveValue = <T>(value: Live<T>): T => (typeof value === 'function' ? (value as () => T)() : value);

export const visibleCommands = <C extends Pick<Command, 'visible'>>(commands: readonly C[]): C[] =>
  commands.filter(({ visible = true }) => resolveValue(visible));

/**
 * By the text too: a button's element may stand for another command by the next tap. And by the windows opened so far:
 * who has closed the one that his tap has opened goes on, though the page may still be loading what came of it.
 */
const running = new WeakMap<EventTarget, string>();

async function press(element: EventTarget, { text, allowsDoubleTap, run }: Command): Promise<void> {
  const name = resolveValue(text);
  const turn = `${name} ${openedModals.count}`;
  if (!allowsDoubleTap && running.get(element) === turn) return;
  running.set(element, turn);
  commitTyping();
  await attempt(name, run);
  if (running.get(element) === turn) running.delete(element);
}

export function button(command: Command, classes = ''): TemplateResult | typeof nothing {
  const { visible = true, enabled = true, iconOnly, primary, danger } = command;
  if (!resolveValue(visible)) return nothing;
  const text = translate(resolveValue(command.text));
  const [caption, drawing, badge] = [
    resolveValue(command.caption),
    resolveValue(command.icon),
    resolveValue(command.badge),
  ];
  const look = danger ? 'danger' : primary ? '' : 'quiet';
  return html`
    <button type="button" class="command ${look} ${classes}" aria-label=${iconOnly ? text : nothing}
      aria-pressed=${ifDefined(resolveValue(command.pressed))} ?disabled=${!resolveValue(enabled)} ?data-repeats=${command.allowsDoubleTap}
      @click=${({ currentTarget }: Event) => press(currentTarget as EventTarget, command)}>
      ${drawing ? icon(drawing) : nothing}
      ${iconOnly ? nothing : html`<span>${text} ${caption ? html`<small>${translate(caption)}</small>` : nothing}</span>`}
      ${badge ? html`<b class="badge">${badge}</b>` : nothing}
    </button>`;
}

const ARROW = 32;

/** The arrows at the ends of a toolbar that has more buttons are drawn by its style: a tap on one is a tap on the bar. */
export function scrollToolbar({ target, currentTarget, clientX }: MouseEvent): void {
  if (target !== currentTarget) return;
  const bar = target as HTMLElement;
  const { left, right, width } = bar.getBoundingClientRect();
  const way = Number(clientX > right - ARROW) - Number(clientX < left + ARROW);
  const behavior = matchMedia('(prefers-reduced-motion: reduce)').matches ? 'auto' : 'smooth';
  bar.scrollBy({ left: way * width * 0.7, behavior });
}

/** Marks the ends at which a row of buttons goes on. */
function markEnds(bar: Element): void {
  bar.toggleAttribute('data-before', bar.scrollLeft > 1);
  bar.toggleAttribute('data-after', bar.scrollWidth - bar.clientWidth - bar.scrollLeft > 1);
}

let sizes: ResizeObserver | undefined;

function watchEnds(bar: Element | undefined, next: string): void {
  if (!(bar instanceof HTMLElement)) return;
  // A new next step has to be seen, and it stands at the beginning.
  if (bar.dataset.next !== next) bar.scrollLeft = 0;
  bar.dataset.next = next;
  sizes ??= new ResizeObserver((changed) => {
    for (const { target } of changed) markEnds(target);
  });
  sizes.unobserve(bar);
  sizes.observe(bar);
  bar.onscroll = () => markEnds(bar);
}

/** Has a toolbar say where it goes on. Watched anew with each drawing: other buttons leave the bar's own size as it is. */
export const markScrollableEnds = (next = '') => ref((bar) => watchEnds(bar, next));

const row = (look: string, commands: readonly Command[]) => {
  const shown = visibleCommands(commands);
  const next = shown.find(({ primary }) => primary);
  return html`<div class=${look} role="group" ?hidden=${!shown.length} @click=${scrollToolbar} ${markScrollableEnds(resolveValue(next?.text))}>
    ${shown.map((command) => button(command))}</div>`;
};

/** What can be done on a page or to a row, side by side. It scrolls sideways, and shows that it does. */
export const toolbar = (commands: readonly Command[]): TemplateResult => row('toolbar', commands);

/** Joined buttons of which one is `pressed`: the views of a page, the answers to a question. */
export const buttonGroup = (commands: readonly Command[]): TemplateResult => row('group', commands);
