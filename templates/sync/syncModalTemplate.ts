import { html } from 'lit';
import { ifDefined } from 'lit/directives/if-defined.js';
import { buttonGroup } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import type { ModalView } from '#core/view/dialogs/modals';
import { translate } from '#session/language/translation';

/** What the dialog shows during and after a sync. */
export interface SyncProgress {
  phase: keyof typeof phases;
  pane: (typeof panes)[number];
  summary: readonly string[];
  details: readonly string[];
}

const panes = ['Summary', 'Details'] as const;

const phases = {
  running: { title: 'Sync in Progress', iconName: 'sync' },
  complete: { title: 'Sync Complete', iconName: 'finished' },
  failed: { title: 'Sync Not Complete', iconName: 'problem' },
};

/**
 * The dialog that shows the progress of a sync. `sentPart` is the part of the changes that is already sent, from 0 to
 * 1. It is undefined if it isn't known how much there is to do. While the sync is running, the dialog can only be
 * cancelled.
 */
export function syncModal(
  progress: SyncProgress,
  sentPart: number | undefined,
  { close, cancel }: Record<'close' | 'cancel', () => unknown>,
): ModalView {
  const { phase, pane, summary, details } = progress;
  const { title, iconName } = phases[phase];
  const isRunning = phase === 'running';
  const lines = pane === 'Summary' ? summary : [translate('Log Details:'), ...details];
  const tabs = panes.map((text) => ({
    text,
    pressed: pane === text,
    run: () => Object.assign(progress, { pane: text }),
  }));
  return {
    id: 'syncModal',
    layout: 'tall',
    title,
    content: html`
      <p class="syncVerdict ${phase}" role="status">${icon(iconName)}${summary.at(-1) ?? translate('Please wait')}</p>
      <progress aria-label=${translate('Progress')} value=${ifDefined(sentPart)} ?hidden=${!isRunning}></progress>
      ${buttonGroup(tabs)}
      <div class="pane card syncLines" tabindex="0">${lines.join('\n')}</div>`,
    buttons: [isRunning ? { text: 'Cancel Sync', run: cancel } : { text: 'Close', primary: true, run: close }],
    onBack: isRunning ? () => {} : close,
  };
}
