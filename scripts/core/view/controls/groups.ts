import { type Signal, signal } from '@preact/signals-core';
import { html, nothing, type TemplateResult } from 'lit';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import { icon } from './icons';

export interface GroupButton {
  text: string;
  icon?: string;
  /** A second line, such as what the button stands for at the moment. */
  caption?: string;
  badge?: string | number;
  disabled?: boolean;
}

interface GroupState {
  index?: number;
  hidden: ReadonlySet<number>;
}

const states = new Map<string, Signal<GroupState>>();

function stateOf(name: string): Signal<GroupState> {
  const id = name.replace(/^#/, '');
  const state = states.get(id) ?? signal<GroupState>({ hidden: new Set() });
  states.set(id, state);
  return state;
}

const change = (id: string, part: Partial<GroupState>): void => {
  const state = stateOf(id);
  state.value = { ...state.value, ...part };
};

/** The next user finds the rows as they were built. */
events.on('sessionReset', () => {
  for (const state of states.values()) state.value = { hidden: new Set() };
});

/** Rows of buttons, by the id given to `buttonGroup`. Positions count from 0, hidden buttons included. */
export const groups = {
  /** Takes the mark off: no button shows as chosen. A screen does it after each action. */
  resetGroup: (id: string): void => change(id, { index: undefined }),

  /** Marks a button as chosen, without running its action. */
  setGroupIndex: (id: string, index: number): void => change(id, { index }),

  hideShowGroupButtons(id: string, { hide = [], show = [] }: { hide?: number[]; show?: number[] }): void {
    const hidden = new Set([...stateOf(id).peek().hidden, ...hide]);
    for (const position of show) hidden.delete(position);
    change(id, { hidden });
  },
};

const labelOf = ({ text, caption, icon: name, badge }: GroupButton) => html`
  ${name ? icon(name) : nothing}
  <span>${translate(text)}${caption ? html`<small>${translate(caption)}</small>` : nothing}</span>
  ${badge ? html`<b class="badge">${badge}</b>` : nothing}`;

/**
 * Side-by-side buttons. A tap marks the button and hands its position on.
 *
 *     ${buttonGroup('jobsGroup', ['Today', 'Week', 'Search'], jobsForm.groupSelect)}
 */
export function buttonGroup(
  id: string,
  buttons: readonly (string | GroupButton)[],
  select: (index: number) => unknown,
): TemplateResult {
  const { index, hidden } = stateOf(id).value;
  const press = (position: number) => {
    groups.setGroupIndex(id, position);
    select(position);
  };
  const draw = (entry: string | GroupButton, position: number) => {
    const button = typeof entry === 'string' ? { text: entry } : entry;
    return html`
      <button type="button" aria-pressed=${index === position} ?hidden=${hidden.has(position)}
        ?disabled=${button.disabled} @click=${() => press(position)}>${labelOf(button)}</button>`;
  };
  return html`<div class="group" id=${id} role="group">${buttons.map(draw)}</div>`;
}
