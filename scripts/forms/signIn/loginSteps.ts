import { effect, signal } from '@preact/signals-core';
import { html, nothing } from 'lit';
import { sync } from '#core/sync/sync';
import { icon } from '#core/view/controls/icons';
import { screen } from '#device/screen';
import { language } from '#records/codes/language';

const say = language.translateLoginPage;
const work = signal<{ steps: readonly string[]; at: number; note?: string }>({ steps: [], at: 0 });

export const RECEIVING_CODES = 'Receiving the codes and settings of your company';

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

function list() {
  const { steps, at, note } = work.value;
  return html`
    <progress aria-label=${say('Progress')} max=${steps.length} .value=${at + 0.5}></progress>
    <ol class="loginSteps" role="status">${steps.map(line)}</ol>
    <p class="loginNote" ?hidden=${!note}>${say(note ?? '')}</p>`;
}

/** The codes may be on their way for somebody who has just been signed out. */
const codesAlone = () => html`
  <progress aria-label=${say('Progress')}></progress>
  <p class="loginNote" role="status">${say(RECEIVING_CODES)}</p>`;

const isRunning = () => work.value.steps.length > 0;

/** Shows how far the way into the app is: the first time it takes minutes. */
export const loginSteps = {
  /** Whether somebody is on his way in, as `current.loginUser`. */
  isRunning,

  /** The note says beforehand what the user should know about this work. */
  start(steps: readonly string[], note?: string): void {
    work.value = { steps, at: 0, note };
  },

  next(): void {
    work.value = { ...work.value, at: work.value.at + 1 };
  },

  stop(): void {
    work.value = { steps: [], at: 0 };
  },

  /** Nobody signs in while the codes, with the names of the staff, are being replaced. Read inside an `effect`, it follows. */
  isBusy: (): boolean => isRunning() || sync.runningKind.value === 'CodeSync_ALL',

  view: () => (isRunning() ? list() : codesAlone()),
};

// A phone that falls asleep over its first download would never come to its end.
effect(() => screen.keepAwake(loginSteps.isBusy(), 'login'));
