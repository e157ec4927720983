import { signal } from '@preact/signals-core';
import { html, nothing } from 'lit';
import { button, buttonGroup } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { plusMinus } from '#core/view/controls/plusMinus';
import { mayDiscard } from '#core/view/layers/mayDiscard';
import { modals } from '#core/view/layers/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list, searchBox } from '#core/view/lists/list';
import type { Template } from '#core/view/lists/listRow';
import type { Code } from '#database/rows';
import { translate } from '#session/language/translation';

const icons: Record<string, string> = { Labour: 'client', Vehicle: 'truck' };

function nameOf({ ctype, cnumber, cdesc }: Code): string {
  if (ctype === 'Labour' || !cdesc) return cnumber;
  return ctype === 'Vehicle' ? `${cnumber} (${cdesc})` : translate(cdesc);
}

const selected = () => html`<span class="state">${icon('finished')}${translate('Selected')}</span>`;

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

/** Lets the user pick people, vehicles or materials. */
export async function pickResources({ types, first = '', read, counts = false, add }: Picker): Promise<void> {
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
  const counter = (code: Code) => {
    const [label, count] = [nameOf(code), countOf(code)];
    const clear = () => setCount(code, 0);
    return html`
      ${button({ text: `${translate('Clear')}: ${label}`, icon: 'close', iconOnly: true, run: clear })}
      ${plusMinus({ label, step: (way) => setCount(code, count + way) }, html`<output>${count}</output>`)}`;
  };
  const addResourceListTemplate: Template<Code> = {
    look: (code) => (countOf(code) ? 'done' : ''),
    row: (code) => html`
      ${icon(icons[code.ctype] ?? 'packing')}
      <div><b>${nameOf(code)}</b></div>
      ${countOf(code) && !counts ? selected() : nothing}`,
    actions: (code) => (countOf(code) && counts ? counter(code) : nothing),
  };
  const tabs = Object.entries(types).map(([text, type]) => ({
    text,
    pressed: () => shown.value === type,
    run: () => showType(type),
  }));

  await showType(first);
  await modals.show((close) => ({
    id: 'addResources',
    back: async () => (await mayDiscard(() => !!picks.value.length)) && close(),
    look: 'tall',
    title: 'Resources',
    content: html`
      ${buttonGroup(tabs)}${searchBox(codes)}
      <div class="pane">${list('addResourceList', { rows: codes, template: addResourceListTemplate, tap, repeats: counts, empty: 'There is nothing more to add.' })}</div>`,
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'Add', badge: picks.value.length, run: () => add([...picks.value]).then(() => close()) },
    ],
  }));
}
