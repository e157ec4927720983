import { signal } from '@preact/signals-core';
import { html, nothing } from 'lit';
import { button, buttonGroup } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { stepper } from '#core/view/controls/stepper';
import { confirmDiscard } from '#core/view/dialogs/confirmDiscard';
import { modals } from '#core/view/dialogs/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list, searchBox } from '#core/view/lists/list';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { Code } from '#database/rows';
import { translate } from '#session/language/translation';

const icons: Record<string, string> = { Labour: 'client', Vehicle: 'truck' };

function nameOf({ ctype, cnumber, cdesc }: Code): string {
  if (ctype === 'Labour' || !cdesc) return cnumber;
  return ctype === 'Vehicle' ? `${cnumber} (${cdesc})` : translate(cdesc);
}

const selected = () => html`<span class="state">${icon('finished')}${translate('Selected')}</span>`;

export interface ResourcePickerOptions {
  /** The kinds of code, by their captions. */
  types: Record<string, string>;
  /** The kind that is shown at first. */
  first?: string;
  read(type: string): Promise<Code[]>;
  /** One resource may be taken several times. */
  hasQuantities?: boolean;
  /** Gets the picks in the order of the taps. When it rejects, the window stays open with them. */
  add(picks: Code[]): Promise<unknown>;
}

/** Lets the user pick people, vehicles or materials. */
export async function pickResources({
  types,
  first = '',
  read,
  hasQuantities = false,
  add,
}: ResourcePickerOptions): Promise<void> {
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
  const tap = (code: Code) => (hasQuantities || !countOf(code)) && setCount(code, countOf(code) + 1);
  const counter = (code: Code) => {
    const [label, count] = [nameOf(code), countOf(code)];
    const clear = () => setCount(code, 0);
    return html`
      ${button({ text: `${translate('Clear')}: ${label}`, icon: 'close', iconOnly: true, run: clear })}
      ${stepper({ label, onStep: (way) => setCount(code, count + way) }, html`<output>${count}</output>`)}`;
  };
  const addResourceListTemplate: RowTemplate<Code> = {
    rowClass: (code) => (countOf(code) ? 'done' : ''),
    row: (code) => html`
      ${icon(icons[code.ctype] ?? 'packing')}
      <div><b>${nameOf(code)}</b></div>
      ${countOf(code) && !hasQuantities ? selected() : nothing}`,
    actions: (code) => (countOf(code) && hasQuantities ? counter(code) : nothing),
  };
  const tabs = Object.entries(types).map(([text, type]) => ({
    text,
    pressed: () => shown.value === type,
    run: () => showType(type),
  }));

  await showType(first);
  await modals.show((close) => ({
    id: 'addResources',
    onBack: async () => (await confirmDiscard(() => !!picks.value.length)) && close(),
    layout: 'tall',
    title: 'Resources',
    content: html`
      ${buttonGroup(tabs)}${searchBox(codes)}
      <div class="pane">${list('addResourceList', { rows: codes, template: addResourceListTemplate, onTap: tap, allowsDoubleTap: hasQuantities, emptyText: 'There is nothing more to add.' })}</div>`,
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'Add', badge: picks.value.length, run: () => add([...picks.value]).then(() => close()) },
    ],
  }));
}
