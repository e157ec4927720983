import { effect, signal } from '@preact/signals-core';
import { html, nothing } from 'lit';
import { sync } from '#core/sync/sync';
import { icon } from '#core/view/controls/icons';
import { screen } from '#device/screen';
import { language } from '#records/codes/language';

const translate = language.translateLoginPage;
const loginProgress = signal<{ steps: readonly string[]; index: number; note?: string }>({ steps: [], index: 0 });

export const RECEIVING_REFERENCE_DATA = 'Receiving the codes and settings of your company';

const stepStates = {
  finished: { className: 'done', iconName: 'finished', stateText: 'Finished' },
  current: { className: 'started', iconName: 'sync', stateText: 'Started' },
  later: { className: '', iconName: '', stateText: '' },
};

function stepLine(text: string, stepIndex: number) {
  const { index: currentIndex } = loginProgress.value;
  const isCurrent = stepIndex === currentIndex;
  const otherState = stepIndex < currentIndex ? stepStates.finished : stepStates.later;
  const { className, iconName, stateText } = isCurrent ? stepStates.current : otherState;
  return html`
    <li class=${className} aria-current=${isCurrent ? 'step' : 'false'}>
      <span>${translate(text)}</span>
      <span class="state">${iconName ? icon(iconName) : nothing}${translate(stateText)}</span>
    </li>`;
}

function stepList() {
  const { steps, index, note } = loginProgress.value;
  return html`
    <progress aria-label=${translate('Progress')} max=${steps.length} .value=${index + 0.5}></progress>
    <ol class="loginSteps" role="status">${steps.map(stepLine)}</ol>
    <p class="loginNote" ?hidden=${!note}>${translate(note ?? '')}</p>`;
}

/** The download was started on the login page, or by a user who is signed out until the download is complete. */
const referenceDataProgress = () => html`
  <progress aria-label=${translate('Progress')}></progress>
  <p class="loginNote" role="status">${translate(RECEIVING_REFERENCE_DATA)}</p>`;

const isRunning = () => loginProgress.value.steps.length > 0;

export const loginSteps = {
  isRunning,

  start(steps: readonly string[], note?: string): void {
    loginProgress.value = { steps, index: 0, note };
  },

  next(): void {
    loginProgress.value = { ...loginProgress.value, index: loginProgress.value.index + 1 };
  },

  stop(): void {
    loginProgress.value = { steps: [], index: 0 };
  },

  /** Nobody can sign in while another login is running, or while the list of staff is being replaced. */
  isBusy: (): boolean => isRunning() || sync.currentRunKind.value === 'CodeSync_ALL',

  view: () => (isRunning() ? stepList() : referenceDataProgress()),
};

// Keep the screen on, because a phone that falls asleep would stop the first download.
effect(() => screen.keepAwake(loginSteps.isBusy(), 'login'));
