import { html, type TemplateResult } from 'lit';
import { print } from '#core/media/print';
import { navigate } from '#core/navigation/navigate';
import { type Command, toolbar } from '#core/view/controls/commands';
import { currentVisit } from '#core/view/pages/visit';
import { createState } from '#session/current';
import { translate } from '#session/language/translation';
import '#styles/shared/reading.css';

/** The id before or after one within its group; at the group's end it stays. From outside, a step leads to the very last. */
export function findNeighbour(groups: readonly (readonly number[])[], id: number, step: 1 | -1): number {
  const own = groups.find((group) => group.includes(id));
  if (own) return own[own.indexOf(id) + step] ?? id;
  const last = groups.at(-1) ?? [];
  return (step < 0 || last.length > 1 ? last.at(-1) : undefined) ?? id;
}

interface Shelf<Row> {
  /** The row id with which a visit begins. */
  first(): number;
  read(id: number): Promise<Row[]>;
  /** What can be stepped through; no step leaves its group. */
  groups(): Promise<(readonly { tableID: number }[])[]>;
}

/** A page on which the office's texts are read one after the other, and printed. The text stands in the element `name`. */
export function createTextReader<Row>(name: string, shelf: Shelf<Row>) {
  const blank = () => ({ id: 0, rows: undefined as Row[] | undefined, groups: [] as number[][] });
  const state = createState(blank());

  async function load(id: number): Promise<void> {
    state.id = id;
    const rows = await currentVisit().throwIfEnded(shelf.read(id));
    if (state.id === id) state.rows = rows;
  }

  const step = (text: string, by: 1 | -1): Command => ({
    text,
    enabled: () => findNeighbour(state.groups, state.id, by) !== state.id,
    allowsDoubleTap: true,
    run: () => load(findNeighbour(state.groups, state.id, by)),
  });

  const commands: Command[] = [
    step('Prev', -1),
    step('Next', 1),
    { text: 'Back', icon: 'back', run: () => navigate.goBack() },
    { text: 'Print', icon: 'print', enabled: () => !!state.rows?.length, run: () => print.print(name) },
  ];

  const missing = () => html`<p class="empty">${translate('This text is no longer on this device.')}</p>`;

  return {
    async show(): Promise<void> {
      const [groups] = await Promise.all([shelf.groups(), load(shelf.first())]);
      state.groups = groups.map((group) => group.map(({ tableID }) => tableID));
    },
    hide: (): unknown => Object.assign(state, blank()),
    markup: (template: (row: Row) => TemplateResult): TemplateResult => html`
      ${toolbar(commands)}
      ${state.rows?.length === 0 ? missing() : state.rows?.map((row) => html`<div class="card reading"><article id=${name}>${template(row)}</article></div>`)}`,
  };
}
