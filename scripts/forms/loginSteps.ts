import { signal } from '@preact/signals-core';
import { html, nothing } from 'lit';
import { icon } from '../core/view/icons';
import { language } from '../database/records/language';
import { screen } from '../device/screen';

const say = language.translateLoginPage;
const work = signal<{ steps: readonly string[]; at: number; note?: string }>({ steps: [], at: 0 });

const states = [
  { look: 'done', drawing: 'finished', word: 'Finished' },
  { look: 'started', drawing: 'sync', word: 'Started' },
  { look: '', drawing: '', word: '' },
];

function line(text: string, position: number) {
  const { at } = work.value;
  const { look, drawing, word } = states[Math.sign(position - at) + 1]!;
  return html`
    <li class=${look} aria-current=${position === at ? 'step' : 'false'}>
      <span>${say(text)}</span>
      <span class="state">${drawing ? icon(drawing) : nothing}${say(word)}</span>
    </li>`;
}

/** Shows how far the way into the app is: the first time it takes minutes. The screen stays on for as long. */
export const loginSteps = {
  /** The note says beforehand what the user should know about this work. */
  start(steps: readonly string[], note?: string): void {
    screen.keepAwake(true);
    work.value = { steps, at: 0, note };
  },

  next(): void {
    work.value = { ...work.value, at: work.value.at + 1 };
  },

  stop(): void {
    screen.keepAwake(false);
    work.value = { steps: [], at: 0 };
  },

  /** Read inside an `effect`, it follows. */
  isRunning: (): boolean => work.value.steps.length > 0,

  view: () => {
    const { steps, at, note } = work.value;
    return html`
      <progress aria-label=${say('Progress')} max=${steps.length} .value=${at + 0.5}></progress>
      <ol class="loginSteps" role="status">${steps.map(line)}</ol>
      <p class="loginNote" ?hidden=${!note}>${say(note ?? '')}</p>`;
  },
};
