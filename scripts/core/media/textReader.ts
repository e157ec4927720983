import { html, type TemplateResult } from 'lit';
import { print } from '#core/media/print';
import { navigate } from '#core/navigation/navigate';
import { type Command, toolbar } from '#core/view/controls/commands';
import { currentVisit } from '#core/view/pages/visit';
import { createState } from '#session/current';
import { translate } from '#session/language/translation';
import '#styles/shared/reading.css';

/**
 * Returns the ID of the text that "Next" (`step` is 1) or "Prev" (-1) opens. The user stays in the group of the current
 * text: at the end of the group, returns the current `id`. If no group contains the current text, returns the last text
 * of the last group, except that "Next" doesn't open a text that is alone in its group.
 */
export function findAdjacentTextId(groups: readonly (readonly number[])[], id: number, step: 1 | -1): number {
  const group = groups.find((ids) => ids.includes(id));
  if (group) return group[group.indexOf(id) + step] ?? id;
  const lastGroup = groups.at(-1) ?? [];
  const canOpenLastText = step === -1 || lastGroup.length > 1;
  return (canOpenLastText ? lastGroup.at(-1) : undefined) ?? id;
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
 * Creates the content of a page on which the user reads texts of the office, such as news or help pages. Buttons open
 * the previous and the next text, and print the current one. They stay in the group of the current text, such as a
 * section of the help (`readGroups`). `name` becomes the HTML id of the text.
 */
export function createTextReader<Row>(name: string, source: TextSource<Row>) {
  const createInitialState = () => ({ id: 0, rows: undefined as Row[] | undefined, groups: [] as number[][] });
  const state = createState(createInitialState());

  async function load(id: number): Promise<void> {
    state.id = id;
    const rows = await currentVisit().throwIfEnded(source.read(id));
    // Ignore the result if the user has opened another text meanwhile.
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
