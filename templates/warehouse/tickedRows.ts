import '#styles/work/warehouse.css';
import { html, nothing } from 'lit';
import { type Command, toolbar } from '#core/view/controls/commands';
import type { ReactiveSet } from '#core/view/lists/reactiveSet';
import { tickBox } from '#core/view/lists/tickBox';
import { translate } from '#session/language/translation';

/** One box for these rows: it is ticked when all of them are. */
export const groupTickBox = (ticks: ReactiveSet<number>, ids: readonly number[], name: string) =>
  tickBox(
    name,
    ids.every((id) => ticks.has(id)),
    (on) => ticks.set(ids, on),
  );

export const tickHeading = (text: string, ticks: ReactiveSet<number>, ids: readonly number[]) =>
  html`<div class="objectHeading"><h2>${translate(text)}</h2>${ids.length ? groupTickBox(ticks, ids, translate('Select All')) : nothing}</div>`;

/** Stands at the foot of the page, so that the rows stay where they are when it appears. */
export const footBar = (id: string, commands: readonly Command[]) =>
  html`<div id=${id} class="objectBar">${toolbar(commands)}</div>`;

export const rowButtons = (commands: readonly Command[]) => html`<div class="objectButtons">${toolbar(commands)}</div>`;
