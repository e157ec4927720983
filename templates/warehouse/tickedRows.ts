import '#styles/work/warehouse.css';
import { html, nothing } from 'lit';
import { type Command, toolbar } from '#core/view/controls/commands';
import type { ReactiveSet } from '#core/view/lists/reactiveSet';
import { tickBox } from '#core/view/lists/tickBox';
import { translate } from '#session/language/translation';

export const groupTickBox = (tickedIds: ReactiveSet<number>, ids: readonly number[], name: string) =>
  tickBox(
    name,
    ids.every((id) => tickedIds.has(id)),
    (isTicked) => tickedIds.set(ids, isTicked),
  );

export const tickHeading = (text: string, tickedIds: ReactiveSet<number>, ids: readonly number[]) =>
  html`<div class="objectHeading"><h2>${translate(text)}</h2>${ids.length ? groupTickBox(tickedIds, ids, translate('Select All')) : nothing}</div>`;

/** At the bottom of the page, the buttons don't move the rows of the list when they appear. */
export const bottomBar = (id: string, commands: readonly Command[]) =>
  html`<div id=${id} class="objectBar">${toolbar(commands)}</div>`;

export const rowButtons = (commands: readonly Command[]) => html`<div class="objectButtons">${toolbar(commands)}</div>`;
