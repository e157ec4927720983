import { signal } from '@preact/signals-core';
import { html } from 'lit';
import { buttonGroup } from '#core/view/controls/commands';
import { mayDiscard } from '#core/view/layers/mayDiscard';
import { modals } from '#core/view/layers/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list, searchBox } from '#core/view/lists/list';
import type { Code } from '#database/rows';
import { addResourceListTemplate } from '#templates/timesheet/addResourceListTemplate';

export interface Picker {
  /** The kinds of code, by their captions. */
  types: Record<string, string>;
  /** The kind that is shown at first. */
  first?: string;
  read(type: string): Promise<Code[]>;
  /** One resource may be taken several times. */
  counts?: boolean;
  /** Gets the picks in the order of the taps. When it rejects, the window stays open with them. */
  add(picks: Code[]): Promise<unknown>;
}

/** Lets the user pick people, vehicles or materials; answers whether they were added. */
export async function pickResources({ types, first = '', read, counts = false, add }: Picker): Promise<boolean> {
  const codes = new DataSource<Code>({ search: ['cnumber', 'cdesc', 'cshowbrch'] });
  const picks = signal<readonly Code[]>([]);
  const shown = signal('');
  const showType = (type: string) => {
    shown.value = type;
    return codes.load(read(type));
  };
  const countOf = ({ tableID }: Code) => picks.value.filter((pick) => pick.tableID === tableID).length;
  const setCount = (code: Code, count: number) => {
    picks.value = [...picks.value.filter(({ tableID }) => tableID !== code.tableID), ...Array(count).fill(code)];
  };
  const tap = (code: Code) => (counts || !countOf(code)) && setCount(code, countOf(code) + 1);
  const template = addResourceListTemplate(countOf, counts ? setCount : undefined);
  const tabs = Object.entries(types).map(([text, type]) => ({
    text,
    pressed: () => shown.value === type,
    run: () => showType(type),
  }));

  await showType(first);
  const isAdded = await modals.show<boolean>((close) => ({
    id: 'addResources',
    back: async () => (await mayDiscard(() => !!picks.value.length)) && close(),
    look: 'tall',
    title: 'Resources',
    content: html`
      ${buttonGroup(tabs)}${searchBox(codes)}
      <div class="pane">${list('addResourceList', { rows: codes, template, tap, repeats: counts, empty: 'There is nothing more to add.' })}</div>`,
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'Add', badge: picks.value.length, run: () => add([...picks.value]).then(() => close(true)) },
    ],
  }));
  return !!isAdded;
}
