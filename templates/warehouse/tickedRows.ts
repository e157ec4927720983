import '#styles/work/warehouse.css';
import { html, nothing } from 'lit';
import { type Command, toolbar } from '#core/view/controls/commands';
import type { ReactiveSet } from '#core/view/lists/reactiveSet';
import { tickBox } from '#core/view/lists/tickBox';
import { translate } from '#session/language/translation';

/**
 * A tick box for several rows of a list. It is ticked if all these rows are. A tap ticks all of them, or removes all
 * their ticks.
 */
export const groupTickBox = (tickedIds: ReactiveSet<number>, ids: readonly number[], name: string) =>
  tickBox(
    name,
    ids.every((id) => tickedIds.has(id)),
    (isTicked) => tickedIds.set(ids, isTicked),
  );

/** The heading of a list, with a tick box for all its rows. */
export const tickHeading = (text: string, tickedIds: ReactiveSet<number>, ids: readonly number[]) =>
  html`<div class="objectHeading"><h2>${translate(text)}</h2>${ids.length ? groupTickBox(tickedIds, ids, translate('Select All')) : nothing}</div>`;

/**
 * The buttons for the ticked rows, at the bottom of the page. There they don't move the rows of the list when they
 * appear.
 */
export const bottomBar = (id: string, commands: readonly Command[]) =>
  html`<div id=${id} class="objectBar">${toolbar(commands)}</div>`;

/** The buttons for a single row. */
export const rowButtons = (commands: readonly Command[]) => html`<div class="objectButtons">${toolbar(commands)}</div>`;
