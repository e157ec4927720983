import { html, type TemplateResult } from 'lit';
import { print } from '#core/media/print';
import { navigate } from '#core/navigation/navigate';
import { type Command, toolbar } from '#core/view/controls/commands';
import { currentVisit } from '#core/view/pages/visit';
import { createState } from '#session/current';
import { translate } from '#session/language/translation';
import '#styles/shared/reading.css';

/**
 * Returns the id of the next text (`step` is 1) or the previous one (-1) in the same group. Returns `id` itself at
 * either end of the group. For an id that is in no group, returns the very last one.
 */
export function findNeighbour(groups: readonly (readonly number[])[], id: number, step: 1 | -1): number {
  const group = groups.find((ids) => ids.includes(id));
  if (group) return group[group.indexOf(id) + step] ?? id;
  const lastGroup = groups.at(-1) ?? [];
  return (step < 0 || lastGroup.length > 1 ? lastGroup.at(-1) : undefined) ?? id;
}

/** Where the texts come from. */
interface TextSource<Row> {
  /** Returns the row id of the text that shows first. */
  getFirstId(): number;
  read(id: number): Promise<Row[]>;
  /** Returns the texts through which the user can go, in groups. "Prev" and "Next" stay in the group of the text. */
  readGroups(): Promise<(readonly { tableID: number }[])[]>;
}

/**
 * Creates a page on which the user reads texts of the office, such as news or help, one after the other. They can also
 * print them. `name` becomes the id of the element with the text.
 */
export function createTextReader<Row>(name: string, source: TextSource<Row>) {
  const createInitialState = () => ({ id: 0, rows: undefined as Row[] | undefined, groups: [] as number[][] });
  const state = createState(createInitialState());

  async function load(id: number): Promise<void> {
    state.id = id;
    const rows = await currentVisit().throwIfEnded(source.read(id));
    // The user may have gone on to another text meanwhile.
    if (state.id === id) state.rows = rows;
  }

  const stepCommand = (text: string, step: 1 | -1): Command => ({
    text,
    enabled: () => findNeighbour(state.groups, state.id, step) !== state.id,
    allowsDoubleTap: true,
    run: () => load(findNeighbour(state.groups, state.id, step)),
  });

  const commands: Command[] = [
    stepCommand('Prev', -1),
    stepCommand('Next', 1),
    { text: 'Back', icon: 'back', run: () => navigate.goBack() },
    { text: 'Print', icon: 'print', enabled: () => !!state.rows?.length, run: () => print.print(name) },
  ];

  const missingText = () => html`<p class="empty">${translate('This text is no longer on this device.')}</p>`;

  return {
    async show(): Promise<void> {
      const [groups] = await Promise.all([source.readGroups(), load(source.getFirstId())]);
      state.groups = groups.map((group) => group.map(({ tableID }) => tableID));
    },
    hide: (): unknown => Object.assign(state, createInitialState()),
    markup: (template: (row: Row) => TemplateResult): TemplateResult => html`
      ${toolbar(commands)}
      ${state.rows?.length === 0 ? missingText() : state.rows?.map((row) => html`<div class="card reading"><article id=${name}>${template(row)}</article></div>`)}`,
  };
}
