/*
 * Describes the dialog of a sync: title, status, progress bar, two tabs and a button. The caller
 * keeps the `SyncProgress`, and `syncModal` turns its present state into a view. A tab writes the
 * chosen pane back into the same object, where the next call finds it. The phase decides the
 * title, the icon, the button and what "back" does.
 */
import { html } from 'lit';
import { ifDefined } from 'lit/directives/if-defined.js';
import { buttonGroup } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import type { ModalView } from '#core/view/dialogs/modals';
import { translate } from '#session/language/translation';

export interface SyncProgress {
  /**
   * The allowed values come from `phases` and `panes` below, so a new phase or tab is added there.
   */
  phase: keyof typeof phases;
  pane: (typeof panes)[number];
  /**
   * Has to be in order of time, as its last line is also shown as the status.
   */
  summary: readonly string[];
  details: readonly string[];
}

/**
 * Without `as const` the type of `pane` would be any string.
 */
const panes = ['Summary', 'Details'] as const;

const phases = {
  running: { title: 'Sync in Progress', iconName: 'sync' },
  complete: { title: 'Sync Complete', iconName: 'finished' },
  failed: { title: 'Sync Not Complete', iconName: 'problem' },
};

/** `sentFraction` is from 0 to 1, or undefined if the number of changes isn't known. */
export function syncModal(
  progress: SyncProgress,
  sentFraction: number | undefined,
  { close, cancel }: Record<'close' | 'cancel', () => unknown>,
): ModalView {
  // These are the values of this moment, so a later change of `progress` shows only in a newly
  // built view.
  const { phase, pane, summary, details } = progress;
  const { title, iconName } = phases[phase];
  const isRunning = phase === 'running';
  const lines = pane === 'Summary' ? summary : [translate('Log Details:'), ...details];
  // Changes the object of the caller in place. In a copy, the choice would be lost with the next
  // view.
  const selectTab = (newPane: SyncProgress['pane']) => Object.assign(progress, { pane: newPane });
  const tabs = panes.map((name) => ({ text: name, pressed: pane === name, run: () => selectTab(name) }));
  // The last line says what the sync is doing, or how it has ended.
  const status = summary.at(-1) ?? translate('Please wait');
  // An undefined fraction leaves out the `value` attribute, and the bar then shows activity
  // without an amount. A `<progress>` without `max` ends at 1, so 0.25 fills a quarter.
  return {
    id: 'syncModal',
    layout: 'tall',
    title,
    content: html`
      <p class="syncVerdict ${phase}" role="status">${icon(iconName)}${status}</p>
      <progress aria-label=${translate('Progress')} value=${ifDefined(sentFraction)} ?hidden=${!isRunning}></progress>
      ${buttonGroup(tabs)}
      <div class="pane card syncLines" tabindex="0">${lines.join('\n')}</div>`,
    buttons: [isRunning ? { text: 'Cancel Sync', run: cancel } : { text: 'Close', primary: true, run: close }],
    // The "back" button of the device doesn't stop a running sync.
    onBack: isRunning ? () => {} : close,
  };
}
