import { html, type TemplateResult } from 'lit';
import { print } from '#core/media/print';
import { navigate } from '#core/navigation/navigate';
import { type Command, toolbar } from '#core/view/controls/commands';
import { currentVisit } from '#core/view/pages/visit';
import { createState } from '#session/current';
import { translate } from '#session/language/translation';
import '#styles/shared/reading.css';

/**
 * At the end of a group, returns `id` itself. If no group contains the current text, "Prev" and "Next" open the last
 * text of the last group, but "Next" doesn't open a text that is alone in its group.
 */
export function findAdjacentTextId(groups: readonly (readonly number[])[], id: number, step: 1 | -1): number {
  const group = groups.find((ids) => ids.includes(id));
  if (group) return group[group.indexOf(id) + step] ?? id;
  const lastGroup = groups.at(-1) ?? [];
  const canOpenLastText = step === -1 || lastGroup.length > 1;
  return (canOpenLastText ? lastGroup.at(-1) : undefined) ?? id;
}

interface TextSource<Row> {
  /** The text that is shown first. */
  getFirstId(): number;
  read(id: number): Promise<Row[]>;
  /** "Prev" and "Next" stay in the group of the current text, such as a section of the help. */
  readGroups(): Promise<(readonly { tableID: number }[])[]>;
}

/** The content of a page on which the user reads news or help. `name` becomes the HTML ID of the text. */
export function createTextReader<Row>(name: string, source: TextSource<Row>) {
  const createInitialState = () => ({ id: 0, rows: undefined as Row[] | undefined, groups: [] as number[][] });
  const state = createState(createInitialState());

  async function load(id: number): Promise<void> {
    state.id = id;
    const rows = await currentVisit().throwIfEnded(source.read(id));
    // The user may have opened another text meanwhile.
    if (state.id === id) state.rows = rows;
  }

  const stepCommand = (text: string, step: 1 | -1): Command => ({
    text,
    enabled: () => findAdjacentTextId(state.groups, state.id, step) !== state.id,
    allowsDoubleTap: true,
    run: () => load(findAdjacentTextId(state.groups, state.id, step)),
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
